import { createContext, type ReactNode, useState } from 'react'
import {
  Animated,
  KeyboardAvoidingView,
  StyleSheet,
  View,
  useWindowDimensions,
  type StyleProp,
  type ViewStyle,
} from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AppModal } from '@/ui/app-modal'
import { AsLastShown } from '@/ui/as-last-shown'
import { outsidePress } from '@/ui/outside-press'
import { ScrollView } from '@/ui/scroll-view'
import { useSheetMotion } from '@/ui/sheet-motion'
import { C, L } from '@/ui/tokens'
import { SheetEdits, useClosing } from '@/ui/unsaved-edits'

/** The height that a sheet may take now, between the upper edge of the screen and the keyboard. */
export const SheetRoom = createContext(Infinity)

interface BottomSheetProps {
  visible: boolean
  /** Asked for by the backdrop and by the system's way back. The sheet never hides itself. */
  onClose: () => void
  /** Once after each closing, when the sheet has left the screen. */
  onDismiss?: () => void
  dismissable?: boolean
  /** Not closed when the person leaves the screen, but there again with it. */
  returns?: boolean
  showGrabber?: boolean
  scrollable?: boolean
  sheetStyle?: StyleProp<ViewStyle>
  children?: ReactNode
}

export function BottomSheet({
  visible,
  onClose,
  onDismiss,
  dismissable = true,
  returns,
  showGrabber = true,
  scrollable = false,
  sheetStyle,
  children,
}: BottomSheetProps) {
  const { mounted, slide, backdrop } = useSheetMotion(visible, onDismiss)
  const insets = useSafeAreaInsets()
  const windowHeight = useWindowDimensions().height
  const [height, setHeight] = useState(windowHeight)
  const [room, setRoom] = useState(windowHeight)
  const closing = useClosing(visible, onClose)
  if (!mounted) return null

  const close = () => {
    if (dismissable) closing.close()
  }
  /** Whoever leads the person away from unsaved edits has asked before. */
  function leave() {
    if (dismissable) onClose()
  }
  const content = (
    <SheetEdits value={closing.edits}>
      <SheetRoom value={room}>
        <AsLastShown visible={visible}>{children}</AsLastShown>
      </SheetRoom>
    </SheetEdits>
  )
  const endSpace = { paddingBottom: Math.max(insets.bottom, 8) + 18 }
  const translateY = slide.interpolate({ inputRange: [0, 1], outputRange: [height, 0] })
  const opacity = backdrop.interpolate({ inputRange: [0, 1], outputRange: [0, 0.42] })
  return (
    <AppModal
      visible
      transparent
      animationType="none"
      onRequestClose={close}
      onLeave={returns ? null : leave}
    >
      <Animated.View
        {...outsidePress(close)}
        style={[StyleSheet.absoluteFill, styles.backdrop, { opacity }]}
      />
      {/* The modal's window reaches behind the keyboard, so every sheet makes room for it. */}
      <KeyboardAvoidingView
        behavior="padding"
        pointerEvents="box-none"
        style={[styles.space, { paddingTop: insets.top + 8 }]}
      >
        <View
          pointerEvents="box-none"
          onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.height)}
          style={styles.room}
        >
          <Animated.View
            accessibilityViewIsModal
            onLayout={({ nativeEvent }) => {
              if (nativeEvent.layout.height > 0) setHeight(nativeEvent.layout.height)
            }}
            style={[
              styles.sheet,
              endSpace,
              sheetStyle,
              scrollable && styles.withoutEndSpace,
              { transform: [{ translateY }] },
            ]}
          >
            {showGrabber && <View style={styles.grabber} />}
            {scrollable ? (
              <ScrollView
                style={styles.scroll}
                contentContainerStyle={endSpace}
                overScrollMode="never"
              >
                {content}
              </ScrollView>
            ) : (
              content
            )}
          </Animated.View>
        </View>
      </KeyboardAvoidingView>
    </AppModal>
  )
}

const styles = StyleSheet.create({
  backdrop: { backgroundColor: C.ink },
  space: { flex: 1 },
  room: { flex: 1, justifyContent: 'flex-end', alignItems: 'center' },
  sheet: {
    width: '100%',
    maxWidth: L.responsive.formMax,
    maxHeight: '100%',
    backgroundColor: C.cream,
    borderTopLeftRadius: L.radius.sheet,
    borderTopRightRadius: L.radius.sheet,
    boxShadow: '0 -8px 28px rgba(34,49,43,0.12)',
  },
  withoutEndSpace: { paddingBottom: 0 },
  grabber: {
    alignSelf: 'center',
    width: 38,
    height: 5,
    marginTop: 12,
    marginBottom: 14,
    borderRadius: L.radius.pill,
    backgroundColor: C.inkGhost,
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
})
