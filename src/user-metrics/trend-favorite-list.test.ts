/*
 * Checks the two functions that clean and merge lists of stars, with no storage involved: small
 * hand-made lists go in and the whole result is compared, order included.
 */
import { expect, test } from 'vitest'
import {
  normalizeTrendFavorites,
  remapTrendFavoriteEntries,
} from '@/user-metrics/trend-favorite-list'

const star = (canonicalName: string, day: number) => ({
  canonicalName,
  favoritedAt: `2026-01-0${day}T08:00:00.000Z`,
})

test('a stored list is read as each trend once, the newest star first', () => {
  // The last one has a usable name, but `Date.parse` gives NaN for its time, so it is dropped too.
  const unreadable = [null, 'c3', {}, star(' ', 1), { ...star('c3', 9), favoritedAt: 'soon' }]
  const stored = [star('a', 1), { ...star(' b ', 2), note: '' }, star('a', 3), star('a', 2)]
  expect(normalizeTrendFavorites([...unreadable, ...stored])).toEqual([star('a', 3), star('b', 2)])
  expect(normalizeTrendFavorites({ length: 1 })).toEqual([])
})

test('the stars of trends that became one are joined in it', () => {
  const stars = [star('other', 4), star('old', 3), star('older', 2), star('main', 1)]
  const remap = (oldNames: string[], mainName: string) =>
    remapTrendFavoriteEntries(stars, oldNames, mainName)
  // Days 3, 2 and 1 meet in 'main', which keeps day 3.
  expect(remap([' old ', 'older'], ' main ')).toEqual([star('other', 4), star('main', 3)])
  expect(remap(['unknown', ' '], 'main')).toEqual(stars)
  expect(remap(['old'], ' ')).toEqual(stars)
})
