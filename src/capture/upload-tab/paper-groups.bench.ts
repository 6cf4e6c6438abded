import { expect, test } from 'vitest'
import { buildGroups, compareNewestFirst } from '@/capture/upload-tab/paper-groups'

const PAPERS = 5000

test('grouping 5,000 papers into cards', async ({ bench }) => {
  const reports = Array.from({ length: PAPERS }, (_, at) => {
    // Visits all over thirty years, in no order, to four hospitals.
    const day = new Date(Date.UTC(1996, 0, 1 + ((at * 7919) % 10_950))).toISOString()
    return { id: `report-${at}`, hospitalName: `医院${at % 4}`, collectedAt: day }
  })
  const papers = { reports, medicalRecords: [], medicalDocuments: [], localImageArchives: [] }

  const result = await bench.compare(
    bench('group them', () => void buildGroups(papers)),
    bench('sort them', () => {
      reports
        .map(({ id, collectedAt }) => ({ id, date: collectedAt.slice(0, 10) }))
        .sort(compareNewestFirst)
    }),
    { iterations: 20, time: 0, warmupIterations: 5, warmupTime: 0 },
  )
  const { min } = result.get('group them').latency
  expect(min / result.get('sort them').latency.min).toBeLessThan(5)
})
