import { useRef, useState } from 'react'
import { StyleSheet, type TextInputInstance } from 'react-native'
import { alerts } from '@/platform/alerts'
import type { LocalObservation } from '@/results/observation-records'
import { DestinationRow } from '@/review/destinations/destination-row'
import { BottomSheet } from '@/ui/bottom-sheet'
import { t } from '@/ui/locale'
import { PrimaryButton } from '@/ui/primary-button'
import { SheetField } from '@/ui/sheet-field'
import { SheetForm } from '@/ui/sheet-form'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { isSameForm, useEditsInSheet } from '@/ui/unsaved-edits'
import { useKeyboardAtOpening } from '@/ui/use-keyboard-at-opening'

export interface ObservationForm {
  rawValue: string
  rawReferenceRange: string
}

interface LocalObservationEditModalProps {
  visible: boolean
  /** It stays the same while the sheet gives way to the choice of a trend, and so does what was typed. */
  observation: LocalObservation | null
  trendDisplayName?: string | null
  onSave: (form: ObservationForm) => Promise<unknown>
  onAdjustTrend: () => void
  onClose: () => void
  onDismiss?: () => void
}

/** A saved result of which no reviewed line is left. */
export function LocalObservationEditModal({
  visible,
  observation,
  trendDisplayName,
  onSave,
  onAdjustTrend,
  onClose,
  onDismiss,
}: LocalObservationEditModalProps) {
  const { edited, enter } = useEditedObservation(observation)
  const [isSaving, setSaving] = useState(false)

  async function save(form: ObservationForm) {
    setSaving(true)
    try {
      await onSave(form)
      onClose()
    } catch {
      void alerts.show(t('reportDetail.saveFailed'), t('reportDetail.operationFailed'))
    } finally {
      setSaving(false)
    }
  }

  return (
    <BottomSheet
      visible={visible && observation !== null}
      dismissable={!isSaving}
      sheetStyle={styles.sheet}
      onClose={onClose}
      onDismiss={onDismiss}
    >
      {edited && (
        <SheetForm
          head={
            <Text role="heading" style={styles.title}>
              {edited.observation.indicatorNameZh}
            </Text>
          }
          foot={
            <PrimaryButton
              label={t('common.save')}
              loading={isSaving}
              disabled={isSaving}
              onPress={() => void save(edited.form)}
            />
          }
        >
          <ValueFields {...edited} enter={enter} />
          <DestinationRow
            name={trendDisplayName || t('reportDetail.noTrendAssignment')}
            onPress={onAdjustTrend}
          />
          <Text style={styles.note}>{t('reportDetail.legacyEditLimit')}</Text>
        </SheetForm>
      )}
    </BottomSheet>
  )
}

/** The texts are filled anew for each result that is opened, and stay on the sheet while it closes. */
function useEditedObservation(observation: LocalObservation | null) {
  const [edited, setEdited] = useState<{
    isOpen: boolean
    observation: LocalObservation
    form: ObservationForm
  } | null>(null)
  if (observation && !(edited?.isOpen && edited.observation.id === observation.id)) {
    setEdited({ isOpen: true, observation, form: formOf(observation) })
  }
  if (!observation && edited?.isOpen) setEdited({ ...edited, isOpen: false })
  const enter = (texts: Partial<ObservationForm>) =>
    setEdited((now) => now && { ...now, form: { ...now.form, ...texts } })
  return { edited, enter }
}

const formOf = ({ rawValue, rawReferenceRange }: LocalObservation): ObservationForm => ({
  rawValue: rawValue ?? '',
  rawReferenceRange: rawReferenceRange ?? '',
})

interface ValueFieldsProps {
  observation: LocalObservation
  form: ObservationForm
  enter: (texts: Partial<ObservationForm>) => void
}

function ValueFields({ observation, form, enter }: ValueFieldsProps) {
  const valueField = useKeyboardAtOpening()
  const rangeField = useRef<TextInputInstance>(null)
  useEditsInSheet(!isSameForm(form, formOf(observation)))
  return (
    <>
      <SheetField
        ref={valueField}
        label={t('reportDetail.result')}
        value={form.rawValue}
        onChangeText={(rawValue) => enter({ rawValue })}
        onSubmitEditing={() => rangeField.current?.focus()}
        style={styles.value}
      />
      <SheetField
        ref={rangeField}
        label={t('reportDetail.referenceRange')}
        placeholder={t('reportDetail.referenceRangeExample')}
        value={form.rawReferenceRange}
        onChangeText={(rawReferenceRange) => enter({ rawReferenceRange })}
      />
    </>
  )
}

const styles = StyleSheet.create({
  sheet: { maxHeight: '90%', paddingHorizontal: L.space.xl },
  title: { ...T.sectionTitle, color: C.ink },
  value: T.numMd,
  note: { ...T.caption, lineHeight: 18, color: C.inkSoft },
})
