import { Redirect } from 'expo-router'

/** The tabs open on Today. */
export function OpenToday() {
  return <Redirect href="/(tabs)/today" />
}
