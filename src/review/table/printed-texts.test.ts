import { afterEach, expect, test, vi } from 'vitest'
import { formatDate, notNull, usesTextResultTypography } from '@/review/table/printed-texts'

afterEach(() => vi.unstubAllEnvs())

test('what stands for nothing on paper is no text', () => {
  const texts = [' N/A ', 'NULL', '-', ' ', undefined, '—', ' 5 ']
  expect(texts.map(notNull)).toEqual([null, null, null, null, null, '—', '5'])
})

test('words in a result are told from numbers', () => {
  const words = ['阴性', 'Negative', '弱阳性(+)', 'ネガ', '음성']
  const numbers = ['1:320', '12.5', '<0.5', '++']
  expect(words.filter((text) => !usesTextResultTypography(text))).toEqual([])
  expect(numbers.filter(usesTextResultTypography)).toEqual([])
})

test.each([
  ['Pacific/Kiritimati', '2024/3/6'],
  ['Pacific/Honolulu', '2024/3/5'],
])('a calendar date is the same day in %s, a moment is not', (zone, dayOfMoment) => {
  vi.stubEnv('TZ', zone)
  expect(formatDate('2024-03-05')).toBe('2024/3/5')
  expect(formatDate('2024-03-05T12:00:00Z')).toBe(dayOfMoment)
  expect(formatDate('')).toBe('—')
})
