import { describe, expect, test } from 'vitest'
import type { TrendPoint, TrendSeries } from '@/trends/trend-records'
import { pointWith, seriesWith } from '@/trends/trend-series.fixture'
import { buildTrendTracks, deriveQualitativeScale, deriveTiterLadder } from '@/trends/trend-tracks'

const results = (...texts: string[]) => texts.map((resultRaw) => pointWith({ resultRaw }))
const numbers = (count: number, known: Partial<TrendPoint> = {}) =>
  Array.from({ length: count }, () => pointWith({ normalizedUnit: 'mg/L', ...known }))

const tracksOf = (...series: Partial<TrendSeries>[]) =>
  buildTrendTracks(series.map((known, n) => seriesWith({ metricId: `series-${n}`, ...known })))
const keysOf = (...series: Partial<TrendSeries>[]) =>
  tracksOf(...series).tracks.map(({ trackKey }) => trackKey)

describe('numbers', () => {
  test('share a track only in one unit, with the comparable ones first', () => {
    const { tracks } = tracksOf(
      { points: numbers(3, { unitStatus: 'separate' }) },
      { points: numbers(1) },
      { points: numbers(1, { normalizedUnit: 'MG/L ' }) },
      { points: numbers(2, { normalizedUnit: 'g/L' }) },
    )
    expect(tracks.map(({ trackKey, count }) => [trackKey, count])).toEqual([
      ['quant:comparable:mg/l', 2],
      ['quant:comparable:g/l', 2],
      ['quant:separate:mg/l', 3],
    ])
    expect(tracks[0]).toMatchObject({
      unitLabel: 'mg/L',
      seriesMetricIds: ['series-1', 'series-2'],
    })
  })

  test('take the unit of their series only when they stand in it', () => {
    const labels = (['comparable', 'separate', 'missing'] as const).map((unitStatus) => {
      const points = numbers(1, { normalizedUnit: null, unitStatus })
      const [track] = tracksOf({ points, standardUnitRaw: 'g/L' }).tracks
      return [track?.trackKey, track?.unitLabel]
    })
    expect(labels).toEqual([
      ['quant:comparable:g/l', 'g/L'],
      ['quant:separate:none', null],
      ['quant:missing:none', null],
    ])
  })
})

test('words are drawn by what they say', () => {
  const points = results('1:160', '见说明')
  expect(
    keysOf(
      { valueKind: 'text', points },
      { valueKind: 'ordinal', points },
      { valueKind: 'categorical', points },
    ),
  ).toEqual(['titer', 'qual', 'history'])
  expect(keysOf({ valueKind: 'categorical', points: results('均质型') })).toEqual(['history'])
  expect(keysOf({ valueKind: 'text', statusScale: 'titer', points: results('阴性') })).toEqual([
    'titer',
  ])
})

test('the type of the largest track leads, then that of the newest value', () => {
  const day = (observedAt: string) => [pointWith({ observedAt, resultRaw: '+' })]
  const grades = { valueKind: 'ordinal', points: day('2026-02-02') } as const
  expect(tracksOf({ points: day('2026-02-01') }, grades).primaryResultType).toBe('qual')
  expect(tracksOf({ points: day('2026-02-03') }, grades).primaryResultType).toBe('quant')
  expect(tracksOf({ points: numbers(2) }, grades).primaryResultType).toBe('quant')
  expect(tracksOf()).toEqual({ tracks: [], primaryResultType: 'history' })
})

test('a track runs from old to new and shows where the method changed', () => {
  const made = (observedAt: string, methodRaw: string | null) =>
    pointWith({ observedAt, methodRaw })
  const { tracks } = tracksOf(
    { points: [made('2026-01-01', 'ELISA'), made('2026-01-04', null)] },
    { points: [made('2026-01-02', ' ELISA '), made('2026-01-03', ' ')] },
  )
  expect(tracks[0]?.latestAt).toBe('2026-01-04')
  expect(
    tracks[0]?.methodSegments.map(({ methodRaw, points }) => [
      methodRaw,
      points.map(({ observedAt }) => observedAt.slice(-1)),
    ]),
  ).toEqual([
    ['ELISA', ['1', '2']],
    [null, ['3', '4']],
  ])
})

test('titers and grades are drawn on the steps that occur', () => {
  expect(deriveTiterLadder(results('1:320', '<1:80', '1:80', '阴性'))).toEqual([80, 320])
  expect(deriveTiterLadder(results('1:320'), [160, 40, 0, 40])).toEqual([40, 160])
  expect(deriveTiterLadder(results('1:320'), [0])).toEqual([320])

  expect(deriveQualitativeScale(results('+++', '阴性'))).toEqual([0, 2, 3, 4])
  expect(deriveQualitativeScale(results('±'))).toEqual([0, 1])
  expect(deriveQualitativeScale(results('阴性'))).toEqual([0])
  expect(deriveQualitativeScale(results('黄色'))).toEqual([])
})
