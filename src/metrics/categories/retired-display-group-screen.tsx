import { Redirect } from 'expo-router'

/** Groups of earlier versions had a screen of their own; all trends stand in the tab now. */
export function RetiredDisplayGroupScreen() {
  return <Redirect href={{ pathname: '/(tabs)/metrics', params: { page: 'allTrends' } }} />
}
