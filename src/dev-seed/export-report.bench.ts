import { expect, test } from 'vitest'
import { seedTenYears } from '@/dev-seed/ten-years'
import { buildExportArtifacts } from '@/export/document/report-document'
import type { ExportPayload } from '@/export/export-payload'
import { emptyPayload } from '@/export/export.fixture'
import { type ExportTrendGroup, listExportTrendReadModel } from '@/export/trend-read-model'
import { filterMedicalDocumentsForExport } from '@/export/visits'
import { listObservationsForExport } from '@/metrics/metrics-store'
import { listLocalMedicalDocuments } from '@/reports/papers/medical-document-store'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

async function loadTenYears(): Promise<ExportPayload> {
  await openNewRecord()
  await seedTenYears()
  return {
    ...emptyPayload,
    ...(await listExportTrendReadModel()),
    medicalDocuments: filterMedicalDocumentsForExport(await listLocalMedicalDocuments()),
    observations: await listObservationsForExport(),
    selectedTrendCategories: ['cbc', 'biochem', 'inflam_immun', 'urinalysis'],
  }
}

/** The same life four times over, each ten years earlier than the one before. */
function repeatFourTimes(payload: ExportPayload): ExportPayload {
  const lives = [0, 1, 2, 3]
  const earlier = <Row extends { id: string; observedAt: string }>(row: Row, life: number) => ({
    ...row,
    id: `${row.id}-${life}`,
    observedAt: `${Number(row.observedAt.slice(0, 4)) - 10 * life}${row.observedAt.slice(4)}`,
  })
  const repeatGroup = (group: ExportTrendGroup) => ({
    ...group,
    series: group.series.map((series) => ({
      ...series,
      points: lives.flatMap((life) => series.points.map((point) => earlier(point, life))),
    })),
  })
  return {
    ...payload,
    organizedLabGroups: payload.organizedLabGroups?.map(repeatGroup),
    observations: lives.flatMap((life) => payload.observations.map((row) => earlier(row, life))),
  }
}

/** The landscape pages are made only when they are asked for. */
const buildAll = (payload: ExportPayload) => void buildExportArtifacts(payload).landscapeHtml

test('building the report of ten years, and of forty', { timeout: 600_000 }, async ({ bench }) => {
  const payload = await loadTenYears()
  const larger = repeatFourTimes(payload)
  const result = await bench.compare(
    bench('report', () => buildAll(payload)),
    bench('JSON', () => void JSON.stringify(payload)),
    bench('four times the data', () => buildAll(larger)),
    { iterations: 10, time: 0, warmupIterations: 3, warmupTime: 0 },
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('report') / duration('JSON')).toBeLessThan(5)
  expect(duration('four times the data') / duration('report')).toBeLessThan(5)
})
