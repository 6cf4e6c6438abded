import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { FormScene } from '@/ui/form-scene'
import { Text } from '@/ui/text'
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
  return (
    <FormScene title={title} backLabel="返回" right={action} purpose="reading" footer={footer}>
      <View style={styles.parts}>{children}</View>
    </FormScene>
  )
}

/** Says of a photo that nobody has read it. */
export function UnreadPill() {
  return <Text style={styles.pill}>未识别</Text>
}

const styles = StyleSheet.create({
  parts: { gap: L.space.lg },
  pill: {
    flexShrink: 0,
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
