import { useCallback, useRef, useState } from 'react'
import {
  type MedicationForm,
  newMedicationForm,
  readMedicationForm,
} from '@/medications/editor/medication-form'
import { medicationsApi } from '@/medications/medication-store'
import { isSameForm } from '@/ui/unsaved-edits'
import { useOnFocusAndReload } from '@/ui/use-load-on-focus'

/** The form of a new plan, or of the stored one with the id. */
export function useMedicationForm(id: string | undefined) {
  /** Null until it is known what the record holds. */
  const [form, setForm] = useState(() => (id ? null : newMedicationForm()))
  /** What the person found there. */
  const [filled, setFilled] = useState(form)
  /** What the form was filled with. Without it nothing may be written over the stored plan. */
  const [stored, setStored] = useState<MedicationForm | null>(null)
  const isChanged = useRef(false)

  const load = useCallback(async () => {
    if (!id) return
    const { data } = await medicationsApi.list().catch(() => ({ data: [] }))
    // Whoever comes back to the form finds it as they left it.
    if (isChanged.current) return
    const plan = data.find((medication) => medication.id === id)
    const stored = plan ? readMedicationForm(plan) : null
    if (stored) setStored(stored)
    const blank = newMedicationForm()
    const found = (before: MedicationForm | null) => stored ?? before ?? blank
    setForm(found)
    setFilled(found)
  }, [id])
  useOnFocusAndReload(load)

  const change = useCallback((changes: Partial<MedicationForm>) => {
    isChanged.current = true
    setForm((before) => before && { ...before, ...changes })
  }, [])

  return { form, stored, isEdited: !isSameForm(form, filled), change }
}
