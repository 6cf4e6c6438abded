/*
 * Checks which conversions a value goes through after series were merged and results moved. Most
 * cases build a journal of operations, ask for the path of one value and compare the number and
 * unit that a person would read. Report results follow the moves recorded for their membership,
 * while typed-in values follow their recorded moves and the merges of their series. Recorded
 * multipliers differ on purpose from the known rule, so the number shows which conversion was
 * taken. The last tests cover stored links and unreadable payloads.
 */
import { describe, expect, test } from 'vitest'
import {
  type ConversionPath,
  createConversionPaths,
  type JournalledOperation,
  parseOperation,
  seriesLinkConversion,
} from '@/trends/conversion-paths'
import { normalizeTrendNumericDisplay } from '@/trends/numeric-display'
import { operationPayload } from '@/user-metrics/operation-payload'
import type { UnitConversionStep, UserMetricOperationPayload } from '@/user-metrics/records'

/**
 * Gives 6 % as 6 × 10.93 − 23.5 = 42.08 mmol/mol. The recorded steps below use 11 or 10 without an
 * offset, giving 66 or 60 instead.
 */
const HBA1C = {
  indicatorId: 'hba1c',
  fromUnit: '%',
  toUnit: 'mmol/mol',
  multiplier: 10.93,
  offset: -23.5,
  safeAutoConvert: true,
}

/** A series for each unit, named by it; some are merged. */
const UNITS = { mg: 'mg', g: 'g', ug: 'μg', percent: '%', mmol: 'mmol/mol', otherGrams: 'g' }
type SeriesId = keyof typeof UNITS

/**
 * The percent series is tied to the indicator by its own link and the mmol series by a source row.
 * The rule applies only because both lead to the same indicator. No rule for masses is passed in.
 */
const pathsAfter = (
  operations: readonly JournalledOperation[],
  mergedInto: Partial<Record<SeriesId, SeriesId>> = {},
) =>
  createConversionPaths({
    operations,
    metrics: new Map(
      Object.entries(UNITS).map(([id, standard_unit_raw]) => [
        id,
        {
          id,
          standard_unit_raw,
          linked_indicator_id: id === 'percent' ? 'hba1c' : null,
          linked_indicator_key: null,
          merged_into_id: mergedInto[id as SeriesId] ?? null,
        },
      ]),
    ),
    conversions: [HBA1C],
    sources: [
      {
        metric_id: 'mmol',
        indicator_id: 'hba1c',
        indicator_key: null,
        source_kind: 'user_lab_concept',
      },
    ],
  })

/**
 * The order in the array is the order of the journal, as the creation time is left blank.
 */
const operation = (
  type: JournalledOperation['type'],
  sourceMetricId: SeriesId | null,
  targetMetricId: SeriesId | null,
  payload: Partial<UserMetricOperationPayload> = {},
  status: JournalledOperation['status'] = 'applied',
): JournalledOperation => ({
  id: '',
  type,
  sourceMetricId,
  targetMetricId,
  status,
  createdAt: '',
  payload: operationPayload(payload),
})

/**
 * Says where the result was before the operation. A path starts from this series rather than from
 * the operation's source.
 */
const moved = (from: SeriesId) => ({
  membershipIds: ['result'],
  membershipBefore: [
    {
      id: 'result',
      metricId: from,
      assignedBy: '',
      ruleId: null,
      operationId: null,
      needsReview: false,
    },
  ],
})

const step = (
  sourceMetricId: SeriesId,
  targetMetricId: SeriesId,
  multiplier: number,
): UnitConversionStep => ({
  sourceMetricId,
  targetMetricId,
  indicatorId: '',
  fromUnit: UNITS[sourceMetricId],
  toUnit: UNITS[targetMetricId],
  multiplier,
  offset: 0,
})

/** What the person reads on a series. */
function show(value: number, unit: string, path: ConversionPath, series: SeriesId) {
  // Goes through the real display function, so a missing conversion shows up as the old unit.
  // Rounding to six digits hides floating-point noise.
  const shown = normalizeTrendNumericDisplay(
    {
      rawValue: String(value),
      normalizedValue: value,
      fallbackNumericValue: null,
      normalizedUnit: unit,
      rawUnit: unit,
      referenceLow: null,
      referenceHigh: null,
    },
    UNITS[series],
    path,
  )
  return `${Number(shown.normalizedValue?.toPrecision(6))} ${shown.normalizedUnit}`
}

describe('a result of a report', () => {
  const showResult = (
    value: number,
    unit: string,
    operations: readonly JournalledOperation[],
    series: SeriesId,
  ) => {
    // The result already belongs to the series that is drawn, so only its own moves count here,
    // not later merges of the series.
    const membership = { membership_id: 'result', metric_id: series }
    return show(
      value,
      unit,
      pathsAfter(operations).evidenceConversionPath(membership, series),
      series,
    )
  }

  test('is read in the unit of the series that it was moved to', () => {
    const merge = operation('merge', 'mg', 'g', moved('mg'))
    expect(showResult(500, 'mg', [], 'mg')).toBe('500 mg')
    expect(showResult(500, 'mg', [merge], 'g')).toBe('0.5 g')
    // Each move ends where the next one starts: 500 mg becomes 0.5 g, then 500000 μg.
    expect(showResult(500, 'mg', [merge, operation('merge', 'g', 'ug', moved('g'))], 'ug')).toBe(
      '500000 μg',
    )
    expect(
      showResult(6.5, '%', [operation('merge', 'percent', 'mmol', moved('percent'))], 'mmol'),
    ).toBe('47.545 mmol/mol')
  })

  test('follows the merges of the series that it was left on', () => {
    const paths = pathsAfter([operation('merge', 'mg', 'percent', moved('mg'))], {
      percent: 'mmol',
    })
    // The journalled merge moved only "result". This membership has no moves of its own, so its
    // path is just the merge of percent into mmol.
    const left = { membership_id: 'another', metric_id: 'percent' }
    expect(show(6, '%', paths.evidenceConversionPath(left, 'mmol'), 'mmol')).toBe('42.08 mmol/mol')
  })

  test('takes the conversions that were recorded for its own move', () => {
    // Two steps are recorded, and only the one for this pair of series may be used: 6 × 11 = 66,
    // where the known rule would give 42.08.
    const unitConversions = [step('mg', 'g', 0.001), step('percent', 'mmol', 11)]
    const merge = operation('merge', 'percent', 'mmol', { ...moved('percent'), unitConversions })
    expect(showResult(6, '%', [merge], 'mmol')).toBe('66 mmol/mol')
    // A conversion is known, but the operation recorded only those of others.
    const others = { ...moved('percent'), unitConversions: [step('mg', 'g', 0.001)] }
    expect(showResult(6, '%', [operation('merge', 'percent', 'mmol', others)], 'mmol')).toBe('6 %')

    // The first merge uses its recorded step. The second recorded none and joins two series in
    // grams, so the value stays 0.5 g.
    const merges = [
      operation('merge', 'mg', 'g', { ...moved('mg'), unitConversions }),
      operation('merge', 'g', 'otherGrams', moved('g')),
    ]
    expect(showResult(500, 'mg', merges, 'otherGrams')).toBe('0.5 g')
  })

  test('stays as it is once its move was undone', () => {
    // An undone operation is left out by its status. The applied unmerge names no earlier series,
    // so its source, mg, stands in, and the result is on mg again.
    const merge = operation('merge', 'mg', 'g', moved('mg'), 'undone')
    const undo = operation('unmerge', 'mg', 'g', { membershipIds: ['result'] })
    expect(showResult(500, 'mg', [merge, undo], 'mg')).toBe('500 mg')
    // The ungrouping has neither an earlier series nor a source, so it counts as no move. The
    // older reassignment still converts 500 mg to 0.5 g.
    const grouping = operation('group', null, null, moved('mg'), 'undone')
    const ungrouping = operation('ungroup', null, null, { membershipIds: ['result'] })
    const earlier = operation('reassign', 'mg', 'g', moved('mg'))
    expect(showResult(500, 'mg', [earlier, grouping, ungrouping], 'g')).toBe('0.5 g')
  })

  test('may land on another series than the one that stands for the chosen trend', () => {
    // The operation names ug as its target, but the result now belongs to mmol. The step is looked
    // up for where the result really is.
    const unitConversions = [step('percent', 'mmol', 11)]
    const move = operation('reassign', 'percent', 'ug', { ...moved('percent'), unitConversions })
    expect(showResult(6, '%', [move], 'mmol')).toBe('66 mmol/mol')
    // Going by the named target, mg, would give 500 mg. The result went from one series in grams
    // to another, so nothing is converted.
    const within = operation('reassign', 'g', 'mg', moved('g'))
    expect(showResult(0.5, 'g', [within], 'otherGrams')).toBe('0.5 g')
  })
})

describe('a value that the person typed in', () => {
  const showEntry = (
    unit: string,
    from: SeriesId,
    to: SeriesId,
    mergedInto: Partial<Record<SeriesId, SeriesId>>,
    operations: readonly JournalledOperation[] = [],
  ) => {
    const paths = pathsAfter(operations, mergedInto)
    return show(6, unit, paths.manualConversionPath({ id: 'entry', metric_id: from }, to), to)
  }

  test('follows the merges of its series', () => {
    expect(showEntry('%', 'percent', 'mmol', { percent: 'mmol' })).toBe('42.08 mmol/mol')
    // A grouping has no source or target of its own; the merged series are found in its pairs.
    const group = operation('group', null, null, {
      mergePairs: [{ absorbedMetricId: 'percent', survivorMetricId: 'mmol' }],
      unitConversions: [step('percent', 'mmol', 11)],
    })
    expect(showEntry('%', 'percent', 'mmol', { percent: 'mmol' }, [group])).toBe('66 mmol/mol')
    // Both operations recorded a step for the same merge, and the later one wins: 6 × 10 = 60.
    const merge = operation('merge', 'percent', 'mmol', {
      unitConversions: [step('percent', 'mmol', 10)],
    })
    expect(showEntry('%', 'percent', 'mmol', { percent: 'mmol' }, [group, merge])).toBe(
      '60 mmol/mol',
    )
  })

  // The later move replaces the path of the earlier one: 6 × 2 = 12, not 6 × 5 × 2 = 60. The step
  // whose multiplier is not a number is passed over. A merge of g into mg then adds its own step,
  // giving 12000 mg.
  test('keeps the way that it had come before a merge', () => {
    const move = (multiplier: number) =>
      operation('reassign', 'percent', 'mg', {
        manualEntryMoves: [
          {
            id: 'entry',
            metricId: 'percent',
            activeMetricId: 'percent',
            conversionPath: [step('percent', 'g', multiplier), step('percent', 'g', Number.NaN)],
          },
        ],
      })
    const moves = [move(5), move(2)]
    expect(showEntry('%', 'g', 'g', {}, moves)).toBe('12 g')
    expect(showEntry('%', 'g', 'mg', { g: 'mg' }, moves)).toBe('12000 mg')
  })

  test('has no way along merges that lead in a circle or elsewhere', () => {
    // From ug the merges run to g, mg and back to g without reaching mmol, so the search has to
    // stop by itself. An unknown series and a chain that ends on another series give an empty path
    // too.
    const { manualConversionPath } = pathsAfter([], { mg: 'g', g: 'mg', ug: 'g' })
    expect(manualConversionPath({ id: 'entry', metric_id: 'ug' }, 'mmol')).toEqual([])
    expect(manualConversionPath({ id: 'entry', metric_id: 'lost' }, 'mmol')).toEqual([])
    expect(
      pathsAfter([], { mg: 'g' }).manualConversionPath({ id: '', metric_id: 'mg' }, 'ug'),
    ).toEqual([])
  })
})

test('a link converts when all of its conversion is stored', () => {
  const link = {
    group_id: '',
    metric_id: 'mg',
    anchor_metric_id: 'g',
    conversion_indicator_id: 'builtin:mass',
    conversion_from_unit: 'mg',
    conversion_to_unit: 'g',
    conversion_multiplier: 0.001,
    conversion_offset: 0,
  }
  // An offset of 0 is a stored value; only null counts as missing.
  expect(show(500, 'mg', seriesLinkConversion(link), 'g')).toBe('0.5 g')
  expect(seriesLinkConversion({ ...link, conversion_offset: null })).toEqual([])
  expect(seriesLinkConversion({ ...link, conversion_from_unit: '' })).toEqual([])
})

// Reading falls back to empty lists instead of throwing, so one bad row doesn't keep the paths of
// other values from being built.
test('an operation whose payload cannot be read has moved nothing', () => {
  const row = {
    id: 'operation',
    type: 'merge',
    source_metric_id: 'mg',
    target_metric_id: 'g',
    payload_json: '{',
    status: 'applied',
    created_at: '2026-01-05',
  } as const
  expect(parseOperation(row).payload.membershipIds).toEqual([])
  // This is valid JSON with a field of the wrong type, and that field alone has to become an empty
  // list.
  expect(parseOperation({ ...row, payload_json: '{"mergePairs":3}' }).payload.mergePairs).toEqual(
    [],
  )
})
