import { useRef } from 'react'
import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { type IntroSlide, isIntroSwipe } from '@/onboarding/intro-steps'
import { SvgIntro1Metrics } from '@/onboarding/pictures/svg-intro-1-metrics'
import { SvgIntro2Report } from '@/onboarding/pictures/svg-intro-2-report'
import { SvgIntro3Today } from '@/onboarding/pictures/svg-intro-3-today'
import { useOnboardingLayout } from '@/onboarding/use-onboarding-layout'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C } from '@/ui/tokens'

const PICTURES = { metrics: SvgIntro1Metrics, report: SvgIntro2Report, today: SvgIntro3Today }

interface IntroSlideViewProps {
  slide: IntroSlide
  /** Told the travel of a sideways drag, with a finger or a mouse. */
  onSwipe: (dx: number, dy: number) => void
}

export function IntroSlideView({ slide, onSwipe }: IntroSlideViewProps) {
  const layout = useOnboardingLayout()
  const Picture = PICTURES[slide.art]
  return (
    <View {...useSwipe(onSwipe)} style={styles.slide}>
      <View style={{ height: layout.introArtHeight, marginTop: layout.introArtMarginTop }}>
        <Picture width="100%" height="100%" />
      </View>
      <Text
        role="heading"
        style={[
          styles.title,
          {
            marginTop: layout.introCopyMarginTop,
            fontSize: layout.introTitleFontSize,
            lineHeight: layout.introTitleLineHeight,
          },
        ]}
      >
        {t(slide.title)}
      </Text>
      <Text
        style={[
          styles.body,
          {
            marginTop: layout.introBodyMarginTop,
            fontSize: layout.introBodyFontSize,
            lineHeight: layout.introBodyLineHeight,
          },
        ]}
      >
        {t(slide.body)}
      </Text>
    </View>
  )
}

/** Measures from where the drag began: the toolkit's own count begins when the drag is taken over. */
function useSwipe(onSwipe: (dx: number, dy: number) => void) {
  const start = useRef({ x: 0, y: 0 })
  const travel = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) =>
    [pageX - start.current.x, pageY - start.current.y] as const
  return {
    onStartShouldSetResponderCapture({ nativeEvent }: GestureResponderEvent) {
      start.current = { x: nativeEvent.pageX, y: nativeEvent.pageY }
      return false
    },
    // Without a responder underneath, moves are only told to whoever took the touch.
    onStartShouldSetResponder: () => true,
    onMoveShouldSetResponderCapture: (event: GestureResponderEvent) =>
      isIntroSwipe(...travel(event)),
    onResponderRelease: (event: GestureResponderEvent) => onSwipe(...travel(event)),
  }
}

const styles = StyleSheet.create({
  slide: { flexGrow: 1, userSelect: 'none' },
  title: { fontWeight: '600', letterSpacing: -0.5, color: C.ink },
  body: { color: C.inkSoft },
})
