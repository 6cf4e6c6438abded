/*
 * Draws the small parts that the repair screens share: a progress bar, a secondary button and a
 * mark for the outcome. They hold no state and get all they show from their props. The variants
 * come from style arrays in which a later entry overrides an earlier one, so the order inside
 * those arrays matters.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '@/ui/text'
import { C, L } from '@/ui/tokens'

/** Filled up to a share between 0 and 1. */
export function ProgressBar({ share, height = 6 }: { share: number; height?: number }) {
  // `share` is not clamped here, so callers have to keep it within its range. A share of 0.666 is
  // announced as 67, while the bar is 66.6% wide.
  return (
    <View
      role="progressbar"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(share * 100)}
      style={[styles.track, { height }]}
    >
      <View style={[styles.filled, { width: `${share * 100}%` }]} />
    </View>
  )
}

interface SecondaryButtonProps {
  label: string
  disabled?: boolean
  onPress: () => void
}

/** Below the one thing to do next, or in its place where nothing needs to be done. */
export function SecondaryButton({ label, disabled, onPress }: SecondaryButtonProps) {
  // A disabled button looks the same as a pressed one.
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.button, (pressed || disabled) && styles.pressed]}
    >
      <Text style={styles.label}>{label}</Text>
    </Pressable>
  )
}

/** Whether all went well, seen at a glance. */
export function OutcomeMark({ isWhole }: { isWhole: boolean }) {
  // Hidden from screen readers, so the outcome has to be told in words beside it.
  return (
    <View aria-hidden style={[styles.mark, !isWhole && styles.warning]}>
      <Text style={[styles.sign, !isWhole && styles.warningSign]}>{isWhole ? '✓' : '!'}</Text>
    </View>
  )
}

/**
 * `overflow: 'hidden'` on the track clips the filled part to the rounded ends. The radius of the
 * mark is half its width, which makes it a circle.
 */
const styles = StyleSheet.create({
  track: { overflow: 'hidden', borderRadius: L.radius.pill, backgroundColor: C.sageMist },
  filled: { height: '100%', borderRadius: L.radius.pill, backgroundColor: C.sage },
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 50,
    paddingHorizontal: L.space.xl,
    paddingVertical: L.space.md,
    borderWidth: 1,
    borderColor: C.lineStrong,
    borderRadius: L.radius.pill,
    backgroundColor: C.paper,
  },
  pressed: { opacity: 0.7 },
  label: { fontSize: 15, fontWeight: '500', textAlign: 'center', color: C.sageDeep },
  mark: {
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    width: 64,
    height: 64,
    borderRadius: 32,
    backgroundColor: C.sageSoft,
  },
  warning: { backgroundColor: C.amberSoft },
  sign: { fontSize: 28, fontWeight: '600', color: C.sageDeep },
  warningSign: { color: C.amberText },
})
