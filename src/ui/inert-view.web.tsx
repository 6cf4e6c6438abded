import { View } from 'react-native'
import type { InertViewProps } from '@/ui/inert-view'

/** Of the page's own elements only this attribute keeps the keyboard's focus away from all inside. */
export function InertView({ inert, ...view }: InertViewProps) {
  return (
    <div inert={inert} style={{ display: 'contents' }}>
      <View {...view} />
    </div>
  )
}
