import { Animated, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useEntranceAnimation } from '@/account/use-entrance-animation'
import { useOnboardingLayout } from '@/onboarding/use-onboarding-layout'
import { getAdaptiveLayout } from '@/ui/adaptive-layout'
import { ButterflyMark } from '@/ui/butterfly-mark'
import { FloatView } from '@/ui/float-view'
import { LeafSprig } from '@/ui/leaf-sprig'
import { t } from '@/ui/locale'
import { PrimaryButton } from '@/ui/primary-button'
import { ScrollView } from '@/ui/scroll-view'
import { SoftGlow } from '@/ui/soft-glow'
import { AnimatedText } from '@/ui/text'
import { C, L } from '@/ui/tokens'

/** The first words to somebody who has just signed in. */
export function Greeting({ onContinue }: { onContinue: () => void }) {
  const insets = useSafeAreaInsets()
  const layout = useOnboardingLayout()
  const { isWide } = getAdaptiveLayout(useWindowDimensions())
  const entrance = useEntranceAnimation()
  return (
    <View style={styles.screen}>
      <Animated.View style={[StyleSheet.absoluteFill, styles.ornaments, entrance.wash]}>
        <FloatView distance={7} duration={8000} style={styles.leaf}>
          <View style={styles.turned}>
            <LeafSprig size={70} color={C.sageMid} opacity={0.4} />
          </View>
        </FloatView>
      </Animated.View>
      <ScrollView
        overScrollMode="never"
        contentContainerStyle={[
          styles.column,
          isWide && styles.wideColumn,
          {
            paddingTop: insets.top + layout.greetingTopPadding,
            paddingBottom: insets.bottom + layout.greetingBottomPadding,
          },
        ]}
      >
        <View style={{ paddingTop: layout.greetingHeroPaddingTop }}>
          <Animated.View style={[styles.stage, entrance.mark]}>
            <SoftGlow size={360} />
            <ButterflyMark size={layout.greetingMarkSize} anim="breathe" />
          </Animated.View>
          <AnimatedText
            role="heading"
            style={[
              styles.title,
              {
                marginTop: layout.greetingTitleMarginTop,
                fontSize: layout.greetingTitleFontSize,
                lineHeight: layout.greetingTitleLineHeight,
              },
              entrance.title,
            ]}
          >
            {t('onboarding.greetingTitle')}
          </AnimatedText>
          <AnimatedText
            style={[
              styles.body,
              {
                marginTop: layout.greetingBodyMarginTop,
                fontSize: layout.greetingBodyFontSize,
                lineHeight: layout.greetingBodyLineHeight,
              },
              entrance.body,
            ]}
          >
            {t('onboarding.greetingBody')}
          </AnimatedText>
        </View>
        <Animated.View style={entrance.actions}>
          <PrimaryButton label={t('onboarding.greetingButton')} onPress={onContinue} />
        </Animated.View>
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, overflow: 'hidden', backgroundColor: C.cream },
  ornaments: { pointerEvents: 'none' },
  leaf: { position: 'absolute', left: 26, bottom: 150 },
  turned: { transform: [{ rotate: '-28deg' }] },
  column: {
    flexGrow: 1,
    alignSelf: 'center',
    justifyContent: 'space-between',
    gap: 32,
    width: '100%',
    maxWidth: 430,
    paddingHorizontal: L.space.xxl,
  },
  wideColumn: { justifyContent: 'center', gap: 48 },
  stage: { alignItems: 'center', justifyContent: 'center' },
  title: { fontWeight: '600', letterSpacing: -0.4, textAlign: 'center', color: C.ink },
  body: { textAlign: 'center', color: C.inkSoft },
})
