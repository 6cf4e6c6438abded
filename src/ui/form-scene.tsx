import type { ReactElement, ReactNode } from 'react'
import { KeyboardAvoidingView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { getAdaptiveLayout, type LayoutPurpose } from '@/ui/adaptive-layout'
import { GrowingForm } from '@/ui/growing-form'
import { ScreenHeader } from '@/ui/screen-header'
import { C, L } from '@/ui/tokens'

interface FormHead {
  title: string
  subtitle?: string
  backLabel: string
  /** At the right of the title. */
  right?: ReactNode
}

type FormSceneProps = {
  purpose?: LayoutPurpose
  /** Stays at the lower edge while the form scrolls. */
  footer?: ReactNode
  children: ReactNode
} & (
  | (FormHead & { bar?: undefined })
  /** Stays at the upper edge in place of a head that scrolls along. */
  | { bar: ReactElement }
)

/** A screen to fill in, of which the keyboard covers nothing. */
export function FormScene({ purpose = 'form', footer, children, ...top }: FormSceneProps) {
  const insets = useSafeAreaInsets()
  const { width } = useWindowDimensions()
  const { contentWidth, contentPadding } = getAdaptiveLayout({ width, purpose })
  const column = { width: contentWidth, paddingHorizontal: contentPadding }
  return (
    <KeyboardAvoidingView behavior="padding" style={styles.screen}>
      {top.bar && <View style={[styles.bar, column, { paddingTop: insets.top }]}>{top.bar}</View>}
      <GrowingForm
        overScrollMode="never"
        contentContainerStyle={[
          styles.column,
          column,
          {
            paddingTop: top.bar ? L.space.sm : insets.top + L.space.md,
            paddingBottom: (footer ? 0 : insets.bottom) + L.space.xxl,
          },
        ]}
      >
        {!top.bar && <ScreenHeader {...top} style={styles.header} />}
        {children}
      </GrowingForm>
      {footer && (
        <View style={[styles.footer, column, { paddingBottom: insets.bottom + L.space.lg }]}>
          {footer}
        </View>
      )}
    </KeyboardAvoidingView>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: C.cream },
  column: { flexGrow: 1, alignSelf: 'center' },
  bar: { alignSelf: 'center' },
  header: { paddingHorizontal: 0 },
  footer: { alignSelf: 'center', paddingTop: L.space.md },
})
