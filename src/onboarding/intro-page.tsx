import type { ReactNode } from 'react'
import {
  KeyboardAvoidingView,
  Pressable,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useOnboardingLayout } from '@/onboarding/use-onboarding-layout'
import { GrowingForm } from '@/ui/growing-form'
import { PrimaryButton } from '@/ui/primary-button'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface IntroPageProps {
  head: ReactNode
  /** How many pages there are, and which one this is. */
  count: number
  position: number
  /** Lets the dots lead to their pages. */
  onChoose?: (position: number) => void
  buttonLabel: string
  isBusy?: boolean
  disabled?: boolean
  onPress: () => void
  /** Under the button. */
  note?: string
  /** Told how far down the page the person sees. */
  onLook?: (bottom: number) => void
  children: ReactNode
}

/** One page of an introduction: what it tells scrolls, the way on stays in sight. */
export function IntroPage({
  head,
  count,
  position,
  onChoose,
  buttonLabel,
  isBusy = false,
  disabled = false,
  onPress,
  note,
  onLook,
  children,
}: IntroPageProps) {
  const insets = useSafeAreaInsets()
  const layout = useOnboardingLayout()
  const isWide = useWindowDimensions().width >= L.responsive.dialogMin
  const side = { paddingHorizontal: layout.introHorizontalPadding }
  return (
    <KeyboardAvoidingView behavior="padding" style={styles.screen}>
      <View style={[styles.page, isWide && styles.widePage]}>
        <View
          style={[
            styles.column,
            styles.head,
            side,
            { marginTop: insets.top + layout.introTopPadding, minHeight: layout.introTopBarHeight },
          ]}
        >
          {head}
        </View>
        <GrowingForm
          // Another page begins at its top.
          key={position}
          onLayout={({ nativeEvent }) => onLook?.(nativeEvent.layout.height)}
          onScroll={({ nativeEvent: { contentOffset, layoutMeasurement } }) =>
            onLook?.(contentOffset.y + layoutMeasurement.height)
          }
          overScrollMode="never"
          style={styles.scroll}
          contentContainerStyle={[styles.column, styles.content, side]}
        >
          {children}
        </GrowingForm>
        <View
          style={[
            styles.column,
            side,
            {
              gap: layout.introDotsMarginBottom,
              paddingTop: layout.medFooterPaddingTop,
              paddingBottom: insets.bottom + layout.ctaSafeGap,
            },
          ]}
        >
          <View style={styles.dots}>
            {Array.from({ length: count }, (_, index) => (
              <Pressable
                key={index}
                role="button"
                aria-label={`${index + 1} / ${count}`}
                aria-selected={index === position}
                disabled={!onChoose}
                hitSlop={{ top: 11, bottom: 11 }}
                onPress={() => onChoose?.(index)}
                style={styles.dotTarget}
              >
                <View style={[styles.dot, index === position && styles.currentDot]} />
              </Pressable>
            ))}
          </View>
          <PrimaryButton
            label={buttonLabel}
            disabled={disabled || isBusy}
            loading={isBusy}
            onPress={onPress}
          />
          {note && <Text style={styles.note}>{note}</Text>}
        </View>
      </View>
    </KeyboardAvoidingView>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', backgroundColor: C.cream },
  page: { flex: 1 },
  widePage: { maxHeight: L.responsive.formDialogMaxHeight },
  column: { alignSelf: 'center', width: '100%', maxWidth: 430 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  scroll: { flex: 1 },
  content: { flexGrow: 1 },
  dots: { flexDirection: 'row', justifyContent: 'center' },
  dotTarget: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 17,
    minHeight: 23,
    paddingHorizontal: 5,
  },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: C.inkGhost },
  currentDot: { width: 22, backgroundColor: C.sage },
  note: { ...T.caption, textAlign: 'center', color: C.inkSoft, marginTop: -L.space.xs },
})
