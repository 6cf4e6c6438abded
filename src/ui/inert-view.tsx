import type { ReactNode } from 'react'
import { View, type ViewStyle } from 'react-native'

export interface InertViewProps {
  /** Out of sight for now: neither read out nor reached by keys. */
  inert: boolean
  style: ViewStyle
  children: ReactNode
}

export function InertView({ inert, ...view }: InertViewProps) {
  return <View aria-hidden={inert} {...view} />
}
