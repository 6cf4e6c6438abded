import { indicatorsApi, type ServiceIndicator } from '@/dev-seed/indicators-api'
import {
  makeOldLabFixtures,
  OLD_LAB_SOURCE,
  type OldLabFixtureReport,
  type OldLabFixtureRow,
  type OldLabFixtureSet,
} from '@/dev-seed/old-lab-fixtures'
import { keyValue } from '@/platform/key-value'
import { saveLabReport } from '@/reports/lab-report-store'
import { saveLocalReviewSnapshotAndRebuildObservations } from '@/reports/report-rebuild'
import type { ReportReviewSnapshot, ReportReviewSnapshotItem } from '@/results/review-snapshot'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'
import { nowISO } from '@/store/ids-and-times'

const MARKER = 'old_lab_real_fixture_seeded_v5:'
const EARLIER_MARKERS = [
  'old_lab_dev_fixture_seeded_v1:',
  'old_lab_real_fixture_seeded_v3:',
  'old_lab_real_fixture_seeded_v2:',
  'old_lab_preview_seeded_v1:',
]

/** Saves reports as an earlier version of the app left them, once for each account. */
export async function seedOldLabPreviewData(fixtures = makeOldLabFixtures()) {
  const session = captureAccountSession()
  if (!session.userId) return
  const marker = MARKER + session.userId
  if (await keyValue.get(marker)) return
  checkProvenance(fixtures)

  const { data } = await indicatorsApi.list()
  if (!Array.isArray(data) || data.length === 0) {
    throw new Error('OLD_LAB_REAL_FIXTURE_INDICATOR_CATALOG_EMPTY')
  }
  const indicators = new Map(data.map((indicator) => [indicator.key, indicator]))

  const savedIds = new Set<string>()
  for (const report of fixtures.reports) {
    const id = `old-lab-real-${report.id}`
    if (savedIds.has(id)) throw new Error(`OLD_LAB_REAL_FIXTURE_DUPLICATE:${id}`)
    savedIds.add(id)
    const snapshot = describeReport(id, report, indicators)
    // The rest must not land in the record of whoever has signed in meanwhile.
    assertAccountSession(session)
    const { hospitalName, reportDate, reportType } = report
    await saveLabReport({
      id,
      serverId: id,
      hospitalName,
      reportDate,
      reportType,
      reviewSnapshot: snapshot,
    })
    assertAccountSession(session)
    await saveLocalReviewSnapshotAndRebuildObservations(id, snapshot)
  }
  await keyValue.set(marker, nowISO())
}

/** Lets the next seed save the reports again. Those that are there stay. */
export async function clearOldLabPreviewSeedMarker(userId: string) {
  await Promise.all([MARKER, ...EARLIER_MARKERS].map((marker) => keyValue.remove(marker + userId)))
}

function checkProvenance({ provenance, summary, reports }: OldLabFixtureSet) {
  const isValid =
    provenance.source === OLD_LAB_SOURCE &&
    provenance.identityStrategy === 'legacy_gated' &&
    !provenance.ocrRerun &&
    !provenance.permanentHoldoutOpened &&
    !provenance.expectedAnswersIncluded &&
    !provenance.syntheticFields &&
    !provenance.patientFieldsIncluded &&
    summary.reportCount === 30 &&
    summary.rowCount === 522 &&
    reports.length === 30
  if (!isValid) throw new Error('OLD_LAB_REAL_FIXTURE_PROVENANCE_INVALID')
}

function describeReport(
  reportId: string,
  { items }: OldLabFixtureReport,
  indicators: ReadonlyMap<string, ServiceIndicator>,
): ReportReviewSnapshot {
  return {
    version: 5,
    reportId,
    savedAt: nowISO(),
    items: items.map((row, index) => {
      const key = row.oldIndicatorKey
      const indicator = key ? indicators.get(key) : null
      if (indicator === undefined) {
        throw new Error(`OLD_LAB_REAL_FIXTURE_INDICATOR_MISSING:${key}`)
      }
      return { ...describeLine(row, indicator), id: `${reportId}-item-${index + 1}`, reportId }
    }),
  }
}

/** Members that nobody has filled are left out, which means the same as null. */
function describeLine(
  row: OldLabFixtureRow,
  indicator: ServiceIndicator | null,
): Omit<ReportReviewSnapshotItem, 'id' | 'reportId'> {
  const { rawName, rawAbbreviation, resultRaw, unitRaw, matchConfidence } = row
  return {
    indicatorId: indicator?.id ?? null,
    rawName,
    rawAbbreviation,
    canonicalName: indicator?.displayNameZh ?? rawName,
    resultRaw,
    resultNumeric: row.resultNumeric,
    unitRaw,
    referenceRangeRaw: row.referenceRangeRaw,
    verificationStatus: 'verified',
    matchConfidence,
    specimenHint: row.specimenHint,
    sectionNameRaw: row.sectionNameRaw,
    methodRaw: row.methodRaw,
    patternRaw: row.patternRaw,
    sourceTextRaw: [rawName, rawAbbreviation, resultRaw, unitRaw].filter(Boolean).join(' '),
    componentIndex: 0,
    componentSource: COMPONENT_SOURCES[row.matchSource] ?? null,
    componentConfidence: matchConfidence,
    indicatorProjectKey: indicator?.projectKey ?? null,
    isPreferredForCoreTrend: indicator?.trendable ?? false,
    trendAssignmentMode: 'automatic',
    indicator: indicator && {
      key: indicator.key,
      displayNameZh: indicator.displayNameZh,
      displayNameEn: indicator.displayNameEn,
      abbreviation: indicator.abbreviation,
      canonicalUnit: indicator.canonicalUnit,
      trendable: indicator.trendable,
      valueType: indicator.valueType,
      projectKey: indicator.projectKey,
      trendRole: indicator.trendRole,
      unitConversions: indicator.unitConversions,
      displayCategory: indicator.displayCategory ?? indicator.category ?? null,
    },
  }
}

const COMPONENT_SOURCES: Record<string, ReportReviewSnapshotItem['componentSource']> = {
  fallback_llm: 'llm',
  deterministic: 'deterministic',
  history_cache: 'deterministic',
  alias_cache: 'deterministic',
}
