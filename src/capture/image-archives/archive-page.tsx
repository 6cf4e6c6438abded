import type { ReactNode } from 'react'
import {
  KeyboardAvoidingView,
  ScrollView,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
} from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { getAdaptiveLayout } from '@/ui/adaptive-layout'
import { ScreenHeader } from '@/ui/screen-header'
import { C, L } from '@/ui/tokens'

interface ArchivePageProps {
  title: string
  /** At the right of the title. */
  action?: ReactNode
  /** Stays at the lower edge while the page scrolls. */
  footer?: ReactNode
  children: ReactNode
}

/** A page about one photo that was put by unread. */
export function ArchivePage({ title, action, footer, children }: ArchivePageProps) {
  const insets = useSafeAreaInsets()
  const { width } = useWindowDimensions()
  const { contentWidth, contentPadding } = getAdaptiveLayout({ width, purpose: 'reading' })
  const column = { width: contentWidth, paddingHorizontal: contentPadding }
  return (
    <KeyboardAvoidingView behavior="padding" style={styles.screen}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        overScrollMode="never"
        contentContainerStyle={[
          styles.column,
          column,
          { paddingTop: insets.top + 12, paddingBottom: insets.bottom + 24 },
        ]}
      >
        <ScreenHeader title={title} backLabel="返回" right={action} style={styles.header} />
        {children}
      </ScrollView>
      {footer && (
        <View style={[styles.column, styles.footer, column, { paddingBottom: insets.bottom + 16 }]}>
          {footer}
        </View>
      )}
    </KeyboardAvoidingView>
  )
}

/** Says of a photo that nobody has read it. */
export function UnreadPill() {
  return <Text style={styles.pill}>未识别</Text>
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: C.cream },
  column: { alignSelf: 'center', gap: L.space.lg },
  header: { paddingHorizontal: 0, paddingBottom: 0 },
  footer: { paddingTop: L.space.md },
  pill: {
    overflow: 'hidden',
    paddingHorizontal: 9,
    paddingVertical: 3,
    borderRadius: L.radius.pill,
    fontSize: 11,
    fontWeight: '500',
    lineHeight: 15,
    color: C.skyText,
    backgroundColor: C.skySoft,
  },
})
