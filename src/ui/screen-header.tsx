import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { BackPill } from '@/ui/back-pill'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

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

const styles = StyleSheet.create({
  header: { paddingHorizontal: 20, paddingBottom: 14 },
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
