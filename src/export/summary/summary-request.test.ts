import { expect, test } from 'vitest'
import { RequestFailure } from '@/account/api-client'
import { PRESET_BODY_SIGNAL_BY_ID } from '@/body-signals/preset-signals'
import type { BodySignalEntry, BodySignalEntryValue } from '@/body-signals/signal-entries'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { buildSummaryBodySignals } from '@/export/summary/body-signal-digests'
import { buildSummarySignalEntries } from '@/export/summary/check-in-signals'
import { buildSummaryRequest, type SummaryRequestInput } from '@/export/summary/summary-request'
import { requestSummaryWithV2Fallback } from '@/export/summary/summary-service'
import { listOfferedSideEffects } from '@/medications/side-effects/side-effect-selection'

const request = (known: Partial<SummaryRequestInput> = {}) =>
  buildSummaryRequest({
    timeRangeLabel: '近 3 个月',
    rangeFrom: '2026-09-30',
    rangeTo: '2026-12-30',
    checkIns: [],
    observations: [],
    includeQuestions: false,
    medications: [],
    photoTagCounts: {},
    requestedFocus: [],
    ...known,
  })

function digest(signalId: string, values: BodySignalEntryValue[], config = {}) {
  const signal = PRESET_BODY_SIGNAL_BY_ID.get(signalId)!
  const fieldKeys = signal.fields?.map(({ key }) => key) ?? []
  const entries = values.map((value, day) => {
    const date = `2026-12-0${day + 1}`
    return { signalId, date, kind: value.kind, value } as BodySignalEntry
  })
  const preference = {
    signal,
    isActive: true,
    sortOrder: 0,
    config: { fieldKeys, noteEnabled: false, ...config },
  }
  return buildSummaryBodySignals(entries, [preference])[0]?.valueText
}
const numbers = (...values: Record<string, number>[]): BodySignalEntryValue[] =>
  values.map((each) => ({ kind: 'numeric', values: each }))

test('the newest 120 days are sent, oldest first, and only results of known indicators', () => {
  const checkIns = Array.from({ length: 130 }, (_, day) => ({
    date: new Date(Date.UTC(2026, 0, 1 + day)).toISOString().slice(0, 10),
    symptoms: {},
    medications: [],
  })) as unknown as SummaryRequestInput['checkIns']
  const observations = [
    { id: 'a', indicatorKey: null },
    { id: 'b', indicatorKey: 'c3', rawReferenceRange: '0.9-1.8' },
  ] as unknown as SummaryRequestInput['observations']
  const built = request({
    checkIns,
    observations,
    requestedFocus: ['', '1', '2', '3', '4', '5', '6', '7'],
  })
  expect([built.checkIns.length, built.checkIns[0]!.date, built.checkIns.at(-1)!.date]).toEqual([
    120,
    '2026-01-11',
    '2026-05-10',
  ])
  expect(built.observations).toEqual([{ sourceId: 'b', indicatorKey: 'c3' }])
  expect(built.requestedFocus).toEqual(['1', '2', '3', '4', '5', '6'])
})

test('answers are sent in words', () => {
  const symptoms: CheckInSymptoms = {
    fatigue: 'need_rest',
    rash: false,
    mood: 'calm',
    temperatureCelsius: 37.5,
    custom: { own: 'level_2' },
    customSignalSnapshots: { own: { value: 'level_2', label: '那时的词', heatLevel: 2 } },
  }
  const own = { id: 'own', name: '麻木', options: [{ value: 'level_2', label: '现在的词' }] }
  const entries = buildSummarySignalEntries(symptoms, [own as never], [])
  expect(entries.map(({ displayName, valueText }) => `${displayName}：${valueText}`)).toEqual([
    '疲劳：需要休息',
    '皮疹：无',
    '心情：平和',
    '实测体温：37.5°C',
    '麻木：那时的词',
  ])
})

test('a bad night names the medicines that may have caused it, unless effects were chosen for each', () => {
  const sleep = (symptoms: CheckInSymptoms) =>
    buildSummarySignalEntries({ sleep: 'poor', ...symptoms }, [], ['醋酸泼尼松'])
      .filter(({ kind }) => kind === 'medication_side_effect')
      .map(({ displayName, relatedMedicationNames }) => [displayName, relatedMedicationNames])
  expect(sleep({})).toEqual([['睡眠', ['醋酸泼尼松']]])
  expect(sleep({ medicationSideEffectsByMedication: {} })).toEqual([])
  const [chosen, older] = listOfferedSideEffects('醋酸泼尼松')
  const both = {
    medicationSideEffects: [older!, chosen!],
    medicationSideEffectsByMedication: { 醋酸泼尼松: [chosen!] },
  }
  expect(sleep(both).map(([effect]) => effect)).toEqual([chosen, older])
})

test.each([
  [
    digest('weight', numbers({ weight: 60 }, { weight: 61 }), { weightUnit: 'jin' }),
    '记录2天；体重120 斤→122 斤（范围120 斤-122 斤，变化+2 斤）',
  ],
  [
    digest('blood_pressure', numbers({ pulse: 72 }, { systolic: 120 }, { pulse: 80 }), {
      fieldKeys: ['pulse'],
    }),
    '记录3天；脉搏72 次/分→80 次/分（范围72 次/分-80 次/分，变化+8 次/分 2次）',
  ],
  [
    digest('diet', numbers({ salt: 5 }, { salt: 6 }), { fieldKeys: ['salt'] }),
    '记录2天；盐均5.5 g/天，最高6 g，最近6 g',
  ],
  [
    digest('dryness', [
      { kind: 'multi', values: ['eyes'] },
      { kind: 'multi', values: [] },
    ]),
    '记录2天；未选1天、眼干1天',
  ],
  [digest('raynaud', [{ kind: 'scale', value: 'level_2' }]), '记录1天；偶尔1天'],
  [digest('raynaud', []), undefined],
])('a signal is told as %s', (text, expected) => {
  expect(text).toBe(expected)
})

test('only a service that doesn’t know the question gets its earlier form', async () => {
  const refusal = (status: number) =>
    new RequestFailure('', {} as never, { status, data: null, headers: {} })
  const asked: string[] = []
  const client = (...answers: unknown[]) => ({
    post: async (path: string, body?: unknown) => {
      asked.push(`${path}${'bodySignals' in (body as object) ? ' with signals' : ''}`)
      const answer = answers.shift()
      if (answer instanceof Error) throw answer
      return { data: answer, status: 200, headers: {} }
    },
  })
  const draft = { sections: [], questions: [], caveats: [] }
  const ask = (...answers: unknown[]) =>
    requestSummaryWithV2Fallback(client(...answers) as never, request())
  await expect(ask(refusal(404), { draft })).resolves.toMatchObject({ draft })
  expect(asked.splice(0)).toEqual(['/summary/generate-v2 with signals', '/summary/generate'])
  await expect(ask(refusal(500), { draft })).rejects.toThrow(RequestFailure)
  await expect(ask('')).rejects.toThrow('SUMMARY_EMPTY')
  expect(asked).toHaveLength(2)
})
