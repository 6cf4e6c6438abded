import { Pressable, View } from 'react-native'
import { ChoiceChip } from '@/trends/manual-entry/choice-chip'
import type { ManualEntryForm } from '@/trends/manual-entry/manual-entry-form'
import { manualMetricEntryStyles as styles } from '@/trends/manual-entry/manual-metric-entry-styles'
import { t } from '@/ui/locale'
import { SheetField } from '@/ui/sheet-field'
import { Text } from '@/ui/text'
import { TouchSlop } from '@/ui/touch-slop'

const SOURCES = [
  ['manual_hospital', 'metricHome.manualHospital'],
  ['manual_self', 'metricHome.manualSelf'],
] as const

interface SourceCardProps {
  form: ManualEntryForm
  recentHospitals: readonly string[]
  onFill: (change: Partial<ManualEntryForm>) => void
  onChooseSource: (sourceKind: ManualEntryForm['sourceKind']) => void
}

/** Where a result comes from. What was typed for the other source stays. */
export function SourceCard({ form, recentHospitals, onFill, onChooseSource }: SourceCardProps) {
  return (
    <>
      <View role="radiogroup" style={styles.segments}>
        {SOURCES.map(([sourceKind, label]) => {
          const isSelected = sourceKind === form.sourceKind
          return (
            <Pressable
              key={sourceKind}
              role="radio"
              aria-checked={isSelected}
              onPress={() => onChooseSource(sourceKind)}
              style={[styles.segment, isSelected && styles.raised]}
            >
              <TouchSlop />
              <Text style={[styles.choice, isSelected && styles.selectedChoice]}>{t(label)}</Text>
            </Pressable>
          )
        })}
      </View>
      <View style={styles.card}>
        {form.sourceKind === 'manual_hospital' ? (
          <>
            <SheetField
              label={t('metricHome.manualHospital')}
              isRequired
              placeholder={t('metricHome.manualHospitalName')}
              value={form.hospitalName}
              onChangeText={(hospitalName) => onFill({ hospitalName })}
            />
            {recentHospitals.length > 0 && (
              <View style={styles.chips}>
                <Text style={[styles.hint, styles.caption]}>
                  {t('metricHome.manualRecentHospitals')}
                </Text>
                {recentHospitals.map((hospitalName) => (
                  <ChoiceChip
                    key={hospitalName}
                    label={hospitalName}
                    onPress={() => onFill({ hospitalName })}
                  />
                ))}
              </View>
            )}
            <SheetField
              label={t('metricHome.manualDoctor')}
              placeholder={t('metricHome.manualOptional')}
              value={form.doctorName}
              onChangeText={(doctorName) => onFill({ doctorName })}
            />
            <SheetField
              label={t('metricHome.manualDepartment')}
              placeholder={t('metricHome.manualOptional')}
              value={form.departmentName}
              onChangeText={(departmentName) => onFill({ departmentName })}
            />
          </>
        ) : (
          <>
            <Text style={styles.hint}>{t('metricHome.manualSelfHelp')}</Text>
            <SheetField
              label={t('metricHome.manualNote')}
              placeholder={t('metricHome.manualOptional')}
              value={form.note}
              onChangeText={(note) => onFill({ note })}
            />
          </>
        )}
      </View>
    </>
  )
}
