import { useEffect, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { alerts } from '@/platform/alerts'
import type { AlertButton, ShownAlert } from '@/platform/alerts.types'
import { CenterDialog, DialogButton, DialogText } from '@/ui/center-dialog'
import { t } from '@/ui/locale'
import { C } from '@/ui/tokens'

const FADE_MS = 250

/** Draws the alerts of the whole app, one after the other, over whatever else is open. */
export function AlertHost() {
  const current = useSyncExternalStore(alerts.subscribe, alerts.current)
  const [shown, setShown] = useState<ShownAlert | null>(null)
  const visible = shown !== null && shown === current

  if (!shown && current) setShown(current)

  // The next alert waits until the last one has faded, or a double press would answer both.
  useEffect(() => {
    if (visible) return
    const faded = setTimeout(() => setShown(null), FADE_MS)
    return () => clearTimeout(faded)
  }, [visible])

  if (!shown) return null
  const answer = (index: number) => alerts.answer(shown, index)
  const buttons: readonly AlertButton[] = shown.buttons.length
    ? shown.buttons
    : [{ text: t('common.confirm') }]
  return (
    <CenterDialog visible={visible} title={shown.title} onClose={() => answer(-1)}>
      {shown.message ? <DialogText>{shown.message}</DialogText> : null}
      <View style={[styles.buttons, buttons.length < 3 && styles.besideEachOther]}>
        {buttons.map(({ text, style }, index) => (
          <DialogButton
            key={text}
            label={text}
            color={style === 'cancel' ? undefined : style === 'destructive' ? C.coral : C.sage}
            onPress={() => answer(index)}
            style={buttons.length < 3 ? styles.share : undefined}
          />
        ))}
      </View>
    </CenterDialog>
  )
}

const styles = StyleSheet.create({
  buttons: { gap: 10, marginTop: 18 },
  besideEachOther: { flexDirection: 'row' },
  share: { flex: 1 },
})
