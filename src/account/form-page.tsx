import { type ReactNode, useLayoutEffect } from 'react'
import { KeyboardAvoidingView, StyleSheet, useWindowDimensions } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { BackButton } from '@/account/back-button'
import { getAdaptiveLayout } from '@/ui/adaptive-layout'
import { ScrollView } from '@/ui/scroll-view'
import { ignoreSecondPress } from '@/ui/second-press'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

interface FormPageProps {
  title?: string
  subtitle?: string
  /** Of the column, where it is narrower than usual. */
  maxWidth?: number
  onBack: () => void
  children: ReactNode
}

/** A page to fill in, of which the keyboard covers nothing. */
export function FormPage({ title, subtitle, maxWidth, onBack, children }: FormPageProps) {
  const insets = useSafeAreaInsets()
  const { width } = useWindowDimensions()
  // Each step has a page of its own.
  useLayoutEffect(ignoreSecondPress, [])
  const { contentWidth } = getAdaptiveLayout({ width, purpose: 'form' })
  const column = {
    width: contentWidth,
    maxWidth,
    paddingTop: insets.top + 12,
    paddingBottom: insets.bottom + 24,
  }
  return (
    <KeyboardAvoidingView behavior="padding" style={styles.screen}>
      <ScrollView overScrollMode="never" contentContainerStyle={[styles.column, column]}>
        <BackButton onPress={onBack} />
        {title && (
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
        )}
        {subtitle && <Text style={styles.subtitle}>{subtitle}</Text>}
        {children}
      </ScrollView>
    </KeyboardAvoidingView>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: C.cream },
  column: { flexGrow: 1, alignSelf: 'center', paddingHorizontal: 28 },
  title: { ...T.screenTitle, marginTop: 28, color: C.ink },
  subtitle: { ...T.body, marginTop: 10, lineHeight: 22, color: C.inkSoft },
})
