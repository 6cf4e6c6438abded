import type { ReactNode } from 'react'
import { Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { t } from '@/ui/locale'
import { C, L, T } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'
import { useGoBack } from '@/ui/use-go-back'

interface ScreenHeaderProps {
  title: string
  backLabel?: string
  /** Goes back one screen where none is given. */
  onBack?: () => void
  hideBack?: boolean
  leading?: ReactNode
  right?: ReactNode
  subtitle?: ReactNode
  titleNumberOfLines?: number
  style?: StyleProp<ViewStyle>
  contentStyle?: StyleProp<ViewStyle>
}

/** The head of a screen that stands on top of another. */
export function ScreenHeader({
  title,
  backLabel,
  onBack,
  hideBack = false,
  leading,
  right,
  subtitle,
  titleNumberOfLines = 1,
  style,
  contentStyle,
}: ScreenHeaderProps) {
  return (
    <View style={[styles.header, style]}>
      {!hideBack && <BackPill label={backLabel} onPress={onBack} />}
      <View style={[styles.content, contentStyle]}>
        {leading != null && <View style={styles.rigid}>{leading}</View>}
        <View style={styles.titleBlock}>
          <View style={styles.titleRow}>
            <Text role="heading" numberOfLines={titleNumberOfLines} style={styles.title}>
              {title}
            </Text>
            {right != null && <View style={styles.rigid}>{right}</View>}
          </View>
          {typeof subtitle === 'string' ? (
            <Text style={styles.subtitle}>{subtitle}</Text>
          ) : (
            subtitle && <View style={styles.subtitleNode}>{subtitle}</View>
          )}
        </View>
      </View>
    </View>
  )
}

function BackPill({ label, onPress }: { label?: string; onPress?: () => void }) {
  const goBack = useGoBack()
  return (
    <Pressable
      role="button"
      aria-label={label || t('common.back')}
      onPress={onPress ?? goBack}
      style={backStyle}
    >
      <TouchSlop by={12} />
      <Svg width={12} height={12} viewBox="0 0 12 12" fill="none">
        <Path
          d="M7.5 2L3.5 6L7.5 10"
          stroke={C.inkSoft}
          strokeWidth={1.6}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </Svg>
      {label ? <Text style={styles.backLabel}>{label}</Text> : null}
    </Pressable>
  )
}

const backStyle = ({ pressed }: { pressed: boolean }) => [styles.back, pressed && styles.pressed]

const styles = StyleSheet.create({
  header: { paddingHorizontal: 20, paddingBottom: 14 },
  back: {
    flexDirection: 'row',
    alignSelf: 'flex-start',
    alignItems: 'center',
    gap: 4,
    marginBottom: 14,
    paddingVertical: 6,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: L.radius.pill,
    backgroundColor: C.paper,
  },
  pressed: { opacity: 0.7 },
  backLabel: { ...T.caption, color: C.inkSoft },
  content: { flexDirection: 'row', alignItems: 'flex-start', gap: 14 },
  rigid: { flexShrink: 0 },
  titleBlock: { flex: 1, minWidth: 0 },
  titleRow: {
    flexDirection: 'row',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: 10,
  },
  title: { ...T.screenTitle, flex: 1, color: C.ink },
  // An empty subtitle keeps its line, so that the screen doesn't jump when the text arrives.
  subtitle: { ...T.bodySm, minHeight: 20, marginTop: 6, lineHeight: 20, color: C.inkSoft },
  subtitleNode: { marginTop: 8 },
})
