import { useFocusEffect } from 'expo-router'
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
import { useUnsavedEdits } from '@/ui/use-unsaved-edits'

/** The form over a day as it was loaded. Nothing of it is stored before the person saves, and then it closes. */
export function useDayForm(snapshot: DailyRecordSnapshot, close: () => void) {
  const [edits, setEdits] = useState(() => startDayEdits(snapshot))
  const [work, setWork] = useState<'saving' | 'picking' | null>(null)
  const [isSaved, setSaved] = useState(false)
  const [error, setError] = useState('')
  const changes = collectDayChanges(snapshot, edits)
  const isValid = edits.invalidFields.length === 0
  const isDirty = !isValid || Object.keys(changes).length > 0

  const edit: EditDay = useCallback(
    (change) => setEdits((last) => ({ ...last, ...change(last) })),
    [],
  )

  useUnsavedEdits((isDirty || work !== null) && !isSaved, { isBusy: work !== null })

  // Another screen may have come on top meanwhile: then this one closes when its turn comes again.
  useFocusEffect(
    useCallback(() => {
      if (!isSaved) return
      H.success()
      close()
    }, [isSaved, close]),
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
      setSaved(true)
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
