import { useWindowDimensions } from 'react-native'

/** Whether the type is so large that what else stands side by side needs lines of its own: sooner on a narrow screen. */
export function useLargeType() {
  const { width, fontScale } = useWindowDimensions()
  return fontScale > Math.min(1.5, width / 250)
}
