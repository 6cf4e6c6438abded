import { loadPersonalInfoForExport } from '@/account/personal-info-store'
import type { ExportOptions } from '@/export/export-options'
import type { ExportPayload, PlacedObservation } from '@/export/export-payload'
import { sinceDateStr } from '@/export/export-ranges'
import {
  type ExportTrendGroup,
  listExportTrendReadModel,
  pointsOf,
} from '@/export/trend-read-model'
import { filterMedicalDocumentsForExport } from '@/export/visits'
import { projectKeyForIndicatorKey } from '@/indicators/stable-trend-keys'
import { type ExportObservation, listObservationsForExport } from '@/metrics/metrics-store'
import { listManualTimelineRecords } from '@/reports/by-hand/manual-record-store'
import { listLocalMedicalDocuments } from '@/reports/papers/medical-document-store'
import { todayISO } from '@/store/ids-and-times'

/** All that a report shows of the record, as the person has chosen it; the summary is added later. */
export async function prepareExport(options: ExportOptions): Promise<ExportPayload> {
  const since = sinceDateStr(options.range)
  const [personalInfo, documents, medicationPlans, observations, trends] = await Promise.all([
    loadPersonalInfoForExport(),
    listLocalMedicalDocuments(),
    listManualTimelineRecords(),
    listObservationsForExport(since),
    // Plain tables in its place would undo what people have merged and moved.
    listExportTrendReadModel(since).catch((error) => {
      throw new Error('EXPORT_TRENDS_READ_FAILED', { cause: error })
    }),
  ])
  return {
    generatedAt: todayISO(),
    personalInfo: options.includesPersonalInfo ? personalInfo : null,
    medicalRecords: [],
    medicalDocuments: filterMedicalDocumentsForExport(documents, since),
    medicationPlans,
    observations: placeOnTrends(observations, trends.organizedLabGroups),
    selectedTrendCategories: options.includesTrends ? options.trendCategories : [],
    trendStandardHospitalName: options.includesTrends ? options.standardHospital : null,
    summary: null,
    questions: null,
    includeQuestionSection: options.includesQuestions,
    organizedLabGroups: trends.organizedLabGroups,
    personalRecordGroups: trends.personalRecordGroups,
    includeLabMatrix: options.includesLabMatrix && trends.events.length > 0,
  }
}

/** The person may have put a result on another trend than that of the indicator that was read. */
function placeOnTrends(
  observations: readonly ExportObservation[],
  trends: readonly ExportTrendGroup[],
): PlacedObservation[] {
  const trendOf = new Map(
    trends.flatMap((trend) => pointsOf(trend).map(({ id }) => [id, trend] as const)),
  )
  const isAbout = ({ projectKey }: ExportTrendGroup, { indicatorKey }: ExportObservation) =>
    projectKey === projectKeyForIndicatorKey(indicatorKey)
  const indicatorOf = new Map<ExportTrendGroup, string | null>()
  for (const observation of observations) {
    const trend = trendOf.get(observation.id)
    if (trend && observation.normalizedValue !== null && isAbout(trend, observation))
      indicatorOf.set(trend, observation.indicatorKey)
  }
  return observations.map((observation) => {
    const trend = trendOf.get(observation.id)
    if (!trend || isAbout(trend, observation)) return observation
    const indicatorKey = indicatorOf.get(trend) ?? null
    return { ...observation, otherTrend: { name: trend.displayName, indicatorKey } }
  })
}
