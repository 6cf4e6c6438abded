import type { ComponentProps } from 'react'
import { Animated, Text as SystemText } from 'react-native'
import { useLargeType } from '@/ui/large-type'

type TextProps = ComponentProps<typeof SystemText>

/** Every text of the app. */
export function Text({ 'aria-live': live, ...props }: TextProps) {
  const isMessage = props.role === 'alert' || props.role === 'status'
  const Shown = props.numberOfLines && !props.adjustsFontSizeToFit ? LimitedText : SystemText
  return (
    <Shown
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

/** In large type a line holds half as much, so there may be twice as many. */
function LimitedText({ numberOfLines, ...props }: TextProps) {
  return <SystemText {...props} numberOfLines={numberOfLines! * (useLargeType() ? 2 : 1)} />
}

export const AnimatedText = Animated.createAnimatedComponent(Text)
