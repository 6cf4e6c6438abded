import { useFocusEffect, usePreventRemove } from 'expo-router'
import { useCallback, useEffect, useRef, useState } from 'react'
import { Keyboard } from 'react-native'
import type { DailyRecordSnapshot } from '@/check-in/day/daily-record'
import { collectDayChanges, type EditDay, startDayEdits } from '@/check-in/day/day-edits'
import { saveDayChanges } from '@/check-in/day/save-day-changes'
import { alerts } from '@/platform/alerts'
import { files } from '@/platform/files'
import { nowISO } from '@/store/ids-and-times'
import { H } from '@/ui/haptics'
import { t } from '@/ui/locale'
import { pickImage } from '@/ui/pick-image'

/** The form over a day as it was loaded. Nothing of it is stored before the person saves, and then it closes. */
export function useDayForm(snapshot: DailyRecordSnapshot, close: () => void) {
  const [edits, setEdits] = useState(() => startDayEdits(snapshot))
  const [work, setWork] = useState<'saving' | 'picking' | null>(null)
  const [outcome, setOutcome] = useState<'saved' | 'discarded' | null>(null)
  const [error, setError] = useState('')
  const changes = collectDayChanges(snapshot, edits)
  const isValid = edits.invalidFields.length === 0
  const isDirty = !isValid || Object.keys(changes).length > 0

  const edit: EditDay = useCallback(
    (change) => setEdits((last) => ({ ...last, ...change(last) })),
    [],
  )

  usePreventRemove((isDirty || work !== null) && outcome === null, async ({ repeat }) => {
    if (work) return
    const answer = await alerts.show(t('dailyEditor.unsaved'), '', [
      { text: t('dailyEditor.keepEditing'), style: 'cancel' },
      { text: t('dailyEditor.discard'), style: 'destructive' },
    ])
    if (answer !== 1) return
    setOutcome('discarded')
    repeat()
  })

  // Another screen may have come on top meanwhile: then this one closes when its turn comes again.
  useFocusEffect(
    useCallback(() => {
      if (outcome !== 'saved') return
      H.success()
      close()
    }, [outcome, close]),
  )

  const isSaving = useRef(false)
  async function save() {
    if (isSaving.current) return
    isSaving.current = true
    // What was typed from here on would be lost.
    Keyboard.dismiss()
    setWork('saving')
    setError('')
    try {
      await saveDayChanges(snapshot, changes)
      setOutcome('saved')
    } catch (cause) {
      const hasOtherAccount = (cause as Error).message === 'LOCAL_DB_ACCOUNT_CHANGED'
      setError(t(hasOtherAccount ? 'dailyEditor.accountChanged' : 'dailyEditor.saveFailed'))
      isSaving.current = false
    }
    setWork(null)
  }

  const pickedUris = useRef<string[]>([])
  useEffect(() => {
    const uris = pickedUris.current
    return () => {
      // What was saved was copied. Whatever stays goes at the next start.
      for (const uri of uris) files.remove(uri).catch(() => {})
    }
  }, [])
  const addPhoto = useCallback(async () => {
    setWork('picking')
    try {
      const picked = await pickImage('gallery')
      if (picked) {
        const { uri, takenAt } = picked
        pickedUris.current.push(uri)
        const photo = { uri, thumbUri: null, caption: '', capturedAt: takenAt ?? nowISO() }
        edit(({ photos }) => ({ photos: [...photos, photo] }))
      }
    } catch {
      void alerts.show(t('dailyEditor.photoFailed'))
    }
    setWork(null)
  }, [edit])

  return { edits, edit, addPhoto, save, work, error, canSave: isDirty && isValid && work === null }
}
