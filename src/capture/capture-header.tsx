import type { ReactNode } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { C, L, T } from '@/ui/tokens'
import { useGoBack } from '@/ui/use-go-back'

interface CaptureHeaderProps {
  title: string
  backLabel: string
  /** Goes back one screen where none is given. */
  onBack?: () => void
  backDisabled?: boolean
  /** At the right. */
  children?: ReactNode
}

/** The head of a screen on the way from the photo to its reading: low, so that the photo gets the room. */
export function CaptureHeader({
  title,
  backLabel,
  onBack,
  backDisabled = false,
  children,
}: CaptureHeaderProps) {
  const goBack = useGoBack()
  return (
    <View style={styles.header}>
      <View style={styles.side}>
        <Pressable
          role="button"
          aria-label={backLabel}
          disabled={backDisabled}
          onPress={onBack ?? goBack}
          style={({ pressed }) => [styles.back, pressed && styles.pressed]}
        >
          <Svg width={22} height={22} viewBox="0 0 22 22" fill="none">
            <Path
              d="M13.5 4.5 7 11l6.5 6.5"
              stroke={C.ink}
              strokeWidth={1.9}
              strokeLinecap="round"
              strokeLinejoin="round"
            />
          </Svg>
        </Pressable>
      </View>
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      <View style={[styles.side, styles.right]}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: L.touchMin + L.space.sm,
    paddingHorizontal: L.space.sm,
  },
  side: { flexGrow: 1, flexBasis: 0, alignItems: 'flex-start' },
  right: { alignItems: 'flex-end' },
  back: {
    alignItems: 'center',
    justifyContent: 'center',
    width: L.touchMin,
    height: L.touchMin,
  },
  pressed: { opacity: 0.6 },
  title: { ...T.cardTitle, flexShrink: 1, color: C.ink },
})
