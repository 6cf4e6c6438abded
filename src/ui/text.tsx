import type { ComponentProps } from 'react'
import { Text as SystemText } from 'react-native'

type TextProps = ComponentProps<typeof SystemText>

/** Every text of the app. */
export function Text({ 'aria-live': live, ...props }: TextProps) {
  const isMessage = props.role === 'alert' || props.role === 'status'
  return (
    <SystemText
      // Else Android leaves a single character on the last line.
      textBreakStrategy="balanced"
      // A phone reads out what has just appeared only by this: it ignores `aria-live` on a text, and a role says nothing.
      accessibilityLiveRegion={
        live === 'off' ? 'none' : (live ?? (isMessage ? 'polite' : undefined))
      }
      {...props}
    />
  )
}
