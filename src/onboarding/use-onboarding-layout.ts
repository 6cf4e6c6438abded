import { useWindowDimensions } from 'react-native'
import { getOnboardingLayout } from '@/ui/auth-layout'

/** The sizes of the first-run screens in this window. */
export function useOnboardingLayout() {
  const { width, height } = useWindowDimensions()
  return getOnboardingLayout(width, height)
}
