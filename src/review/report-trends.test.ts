import { expect, test, vi } from 'vitest'
import type { ReportItem } from '@/results/report-item'
import {
  createReportTrendOptionsCache,
  createReportTrendSnapshotCache,
} from '@/review/report-trends'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { snapshotOf } from '@/user-metrics/snapshot.fixture'

test('the trends are read once for a report, until something changes them', async () => {
  await openNewRecord()
  const read = vi.fn(async () => snapshotOf([]))
  const cache = createReportTrendSnapshotCache(read)
  const first = cache.load('report')
  expect(cache.load('report')).toBe(first)
  const other = await cache.load('other')
  expect(other).not.toBe(await first)
  expect(await cache.load('other')).toBe(other)
  cache.invalidate()
  expect(await cache.load('other')).not.toBe(other)
  expect(read).toHaveBeenCalledTimes(3)
})

test('a reading that failed is begun anew', async () => {
  await openNewRecord()
  const read = vi.fn(async () => snapshotOf([])).mockRejectedValueOnce(new Error('BUSY'))
  const cache = createReportTrendSnapshotCache(read)
  await expect(cache.load('report')).rejects.toThrow('BUSY')
  await expect(cache.load('report')).resolves.toBeTruthy()
})

test('no account is shown the trends of another', async () => {
  await openNewRecord()
  const cache = createReportTrendSnapshotCache()
  const before = cache.load('report')
  await openNewRecord()
  await expect(before).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
  await expect(cache.load('report')).resolves.toMatchObject({ metrics: [] })
})

test('destinations are worked out anew for a changed line and for changed trends only', () => {
  const line: ReportItem = { id: 'a', reportId: '', rawName: 'C3', verificationStatus: '' }
  const [before, after] = [snapshotOf([]), snapshotOf([{ id: 'C3', results: 1 }])]
  const resolveOptions = createReportTrendOptionsCache()
  const options = resolveOptions(line, before)
  expect(resolveOptions(line, before)).toBe(options)
  expect(resolveOptions({ ...line, rawName: 'C4' }, before).displayName).toBe('C4')
  expect(resolveOptions({ ...line, resultNumeric: 1, unitRaw: 'g/L' }, after).willCreate).toBe(
    false,
  )
})
