import { TextInput, useWindowDimensions, View } from 'react-native'
import { formatRange } from '@/indicators/number-text'
import type { LabPointStatus, ReferenceRangeBounds } from '@/indicators/reference-ranges'
import { isSameUnit } from '@/indicators/same-unit'
import { OrdinalValuePicker } from '@/results/ordinal-value-picker'
import { ChoiceChip } from '@/trends/manual-entry/choice-chip'
import {
  earlierTiters,
  type EditedEntry,
  type EntryTrend,
  type ManualEntryForm,
  unitOptions,
} from '@/trends/manual-entry/manual-entry-form'
import { manualMetricEntryStyles as styles } from '@/trends/manual-entry/manual-metric-entry-styles'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C } from '@/ui/tokens'

interface ValueCardProps {
  trend: EntryTrend
  form: ManualEntryForm
  entry: EditedEntry | null
  range: ReferenceRangeBounds
  status: LabPointStatus
  onEnter: (change: Partial<ManualEntryForm>) => void
}

/** The result itself, in the way that its kind is written. */
export function ValueCard(props: ValueCardProps) {
  const { trend, form, onEnter } = props
  const enterResult = (result: string) => onEnter({ result })
  if (form.kind === 'numeric') return <NumberCard {...props} />
  const isTiter = form.kind === 'titer'
  const titers = isTiter ? earlierTiters(trend) : []
  return (
    <View style={styles.card}>
      <TextInput
        aria-label={t('metricHome.manualValueSection')}
        placeholder={t(
          isTiter ? 'metricHome.manualTiterPlaceholder' : 'metricHome.manualValuePlaceholder',
        )}
        placeholderTextColor={C.inkMute}
        multiline={form.kind === 'text'}
        value={form.result}
        onChangeText={enterResult}
        style={[styles.text, form.kind === 'text' && styles.lines]}
      />
      {form.kind === 'qualitative' && (
        <OrdinalValuePicker value={form.result} onChange={enterResult} />
      )}
      {titers.length > 0 && (
        <View style={styles.chips}>
          {titers.map((titer) => (
            <ChoiceChip key={titer} label={titer} onPress={() => enterResult(titer)} />
          ))}
        </View>
      )}
    </View>
  )
}

const STATUS_LOOK = {
  high: ['metricHome.manualAboveRange', C.coralText, C.coralSoft, C.coralText],
  low: ['metricHome.manualBelowRange', C.skyText, C.coralSoft, C.coralText],
  normal: ['metricHome.manualInRange', C.sage, C.sageSoft, C.sageDeep],
} as const

function NumberCard({ trend, form, entry, range, status, onEnter }: ValueCardProps) {
  const { result, unit } = form
  const look = status === 'unknown' ? null : STATUS_LOOK[status]
  const bounds = formatRange(range)
  // Each field has room for its hint, on a line of its own where both don't fit.
  const { fontScale } = useWindowDimensions()
  return (
    <View style={styles.card}>
      <View style={styles.valueRow}>
        <TextInput
          aria-label={t('metricHome.manualValueSection')}
          placeholder={t('metricHome.manualNumericPlaceholder')}
          placeholderTextColor={C.inkMute}
          autoCorrect={false}
          value={result}
          onChangeText={(text) => onEnter({ result: text })}
          style={[
            styles.number,
            { flexBasis: 135 * fontScale },
            result !== '' && styles.typedNumber,
            { color: look?.[1] ?? C.sage },
          ]}
        />
        {entry?.form.unit.trim() ? (
          <Text numberOfLines={1} style={styles.unit}>
            {unit}
          </Text>
        ) : (
          <TextInput
            aria-label={t('metricHome.manualUnitPlaceholder')}
            placeholder={t('metricHome.manualUnitPlaceholder')}
            placeholderTextColor={C.inkMute}
            autoCapitalize="none"
            autoCorrect={false}
            value={unit}
            onChangeText={(text) => onEnter({ unit: text })}
            style={[styles.unitField, { flexBasis: 154 * fontScale }]}
          />
        )}
      </View>
      {!entry && (
        <View role="radiogroup" style={styles.chips}>
          {unitOptions(trend).map((option) => (
            <ChoiceChip
              key={option}
              label={option}
              isSelected={isSameUnit(option, unit.trim())}
              onPress={() => onEnter({ unit: option })}
            />
          ))}
          <ChoiceChip
            label={t('metricHome.manualUnitMissing')}
            isSelected={!unit.trim()}
            onPress={() => onEnter({ unit: '' })}
          />
        </View>
      )}
      <View style={styles.reference}>
        <Text style={styles.referenceText}>
          {bounds
            ? t('metricHome.manualReference', { range: `${bounds} ${unit.trim()}`.trim() })
            : t('metricHome.manualNoReference')}
        </Text>
        {look && (
          <Text style={[styles.status, { backgroundColor: look[2], color: look[3] }]}>
            {t(look[0])}
          </Text>
        )}
      </View>
    </View>
  )
}
