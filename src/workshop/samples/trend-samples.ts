import { parseTiterResult } from '@/indicators/titers'
import type { TrendPoint } from '@/trends/trend-records'
import { parseTrendQualitative } from '@/trends/trend-results'
import { pointWith, seriesWith } from '@/trends/trend-series.fixture'
import { buildTrendTracks, type TrackSeries } from '@/trends/trend-tracks'

const HOSPITALS = ['市第一人民医院', '大学附属医院', null]

/** A result every so many days, the last one of 5 March 2026. */
function listPoints(
  name: string,
  results: readonly string[],
  everyDays: number,
  fieldsOf: (result: string, index: number) => Partial<TrendPoint> = () => ({}),
) {
  return results.map((resultRaw, index) => {
    const daysAgo = (results.length - 1 - index) * everyDays
    return pointWith({
      id: `${name} ${index}`,
      observedAt: new Date(Date.UTC(2026, 2, 5 - daysAgo)).toISOString().slice(0, 10),
      reportId: `report ${index}`,
      hospitalName: HOSPITALS[index % 3],
      resultRaw,
      titer: parseTiterResult(resultRaw),
      qualitative: parseTrendQualitative(resultRaw),
      ...fieldsOf(resultRaw, index),
    })
  })
}

const repeat = (results: readonly string[], count: number) =>
  Array.from({ length: count }, (_, index) => results[(index * index) % results.length]!)

function numbers(name: string, count: number, known: Partial<TrendPoint> = {}): TrackSeries {
  const results = Array.from({ length: count }, (_, index) =>
    (0.9 + 0.5 * Math.sin(index / 5) + ((index * 7) % 11) / 25).toFixed(2),
  )
  const points = listPoints(name, results, Math.ceil(3600 / count), (result, index) => ({
    normalizedValue: Number(result),
    normalizedUnit: 'g/L',
    unitRaw: 'g/L',
    chartable: true,
    referenceLow: 0.7,
    referenceHigh: 1.4,
    methodRaw: index < count / 3 ? '散射比浊法' : '透射比浊法',
    ...known,
  }))
  return seriesWith({ metricId: name, standardUnitRaw: 'g/L', points })
}

/** Each of two hospitals has its own method, and the person goes to both. */
const twoMethods = seriesWith({
  metricId: 'two methods',
  standardUnitRaw: 'g/L',
  points: numbers('two methods', 40).points.map((point, index) => ({
    ...point,
    methodRaw: [3, 4, 9, 15, 16, 17, 25, 30].includes(index) ? '化学发光法' : 'ELISA',
  })),
})

const titers = (count: number) =>
  seriesWith({
    metricId: 'titers',
    valueKind: 'categorical',
    statusScale: 'titer',
    points: listPoints('titer', repeat(['1:80', '1:160', '阴性', '1:320', '<1:10'], count), 90),
  })

const grades = (count: number) =>
  seriesWith({
    metricId: 'grades',
    valueKind: 'ordinal',
    points: listPoints('grade', repeat(['阴性', '++', '±', '阳性(+)', '弱阳性'], count), 60),
  })

const words = (count: number) => {
  const texts = ['斑点型', '胞浆颗粒型，另见少量核仁型荧光，建议结合临床并在三个月后复查', '均质型']
  return seriesWith({
    metricId: 'words',
    valueKind: 'text',
    points: listPoints('words', repeat(texts, count), 120),
  })
}

const typedIn = seriesWith({
  metricId: 'typed in',
  standardUnitRaw: 'g/L',
  points: numbers('typed in', 3).points.map((point, index) => ({
    ...point,
    ...(index === 1 && { reportId: null, manualEntryId: point.id, verificationStatus: 'manual' }),
  })),
})

const beyondScale: Partial<TrendPoint> = {
  resultRaw: '<0.05',
  normalizedValue: null,
  chartable: false,
}
const withoutUnit: Partial<TrendPoint> = {
  normalizedUnit: null,
  unitRaw: null,
  unitStatus: 'missing',
}

const SERIES: Readonly<Record<string, readonly TrackSeries[]>> = {
  'Every kind, long': [numbers('long', 140), titers(24), grades(30), words(6)],
  'Every kind, short': [numbers('short', 3), titers(2), grades(4), words(1)],
  'Two units': [numbers('one unit', 12), numbers('no unit', 2, withoutUnit)],
  'Two methods': [twoMethods],
  'Typed in, too': [typedIn],
  'A single number': [numbers('single', 1)],
  'Beyond the scale': [numbers('beyond', 3, beyondScale)],
  'Words, long': [words(40)],
  'Words, a single record': [words(1)],
  20: [numbers('few', 20)],
  2000: [numbers('many', 2000)],
}

export const trendSamples = Object.entries(SERIES).map(([name, series]) => ({
  name,
  ...buildTrendTracks(series),
}))
