import { Animated, type StyleProp, type TextStyle } from 'react-native'
import { AnimatedText, Text } from '@/ui/text'

const cjk = '\\u3000-\\u303F\\u3400-\\u9FFF\\uF900-\\uFAFF\\uFF00-\\uFFEF'
const runs = new RegExp(`[${cjk}]+|[^${cjk}]+`, 'gu')
const startsInCjk = new RegExp(`^[${cjk}]`)

interface BrandTitleProps {
  text: string
  style?: Animated.WithAnimatedValue<StyleProp<TextStyle>>
  cjkFontSize?: number
}

/** A title in the serif of its script, also where both scripts meet in one line. */
export function BrandTitle({ text, style, cjkFontSize }: BrandTitleProps) {
  return (
    <AnimatedText role="heading" style={style}>
      {text.match(runs)?.map((run, index) => (
        <Text
          key={index}
          style={
            startsInCjk.test(run)
              ? { fontFamily: 'NotoSerifSC_600SemiBold', fontSize: cjkFontSize }
              : { fontFamily: 'Fraunces_600SemiBold' }
          }
        >
          {run}
        </Text>
      ))}
    </AnimatedText>
  )
}
