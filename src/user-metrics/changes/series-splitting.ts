/*
 * Builds the plan that moves one series out of its concept into a new one. The checks come first,
 * then the series is revised with a fresh concept id, and the trend is started from that revised
 * series. Links of series that stay are redrawn where they depended on the one leaving, and
 * everything is returned as one change with a journal entry.
 */
import { findRows } from '@/store/row-look-up'
import { revise, type UserMetricPlan } from '@/user-metrics/change-set'
import { startTrend } from '@/user-metrics/changes/new-trends'
import { chosenName } from '@/user-metrics/changes/renaming'
import { linkSeries } from '@/user-metrics/changes/series-links'
import { journalOperation } from '@/user-metrics/operation-payload'
import type { UserMetricConcept, UserMetricOperation } from '@/user-metrics/records'
import { requireConcept, requireMetric } from '@/user-metrics/snapshot-queries'

/** Gives one of several series of a concept a concept and a trend of its own. */
export function splitUserMetricSeries({
  conceptId,
  metricId,
  displayName,
}: {
  conceptId: string
  metricId: string
  displayName?: string
}): UserMetricPlan<{ concept: UserMetricConcept; operation: UserMetricOperation }> {
  return (snapshot, now, newId) => {
    const left = requireConcept(snapshot, conceptId)
    const metric = requireMetric(snapshot, metricId)
    if (metric.conceptId !== conceptId) throw new Error('USER_METRIC_CONCEPT_MISMATCH')
    const siblings = findRows(snapshot.metrics, 'conceptId', conceptId)
    // Merged or archived siblings do not count: with one active series left, the concept would be
    // emptied by the split.
    if (siblings.filter(({ state }) => state === 'active').length < 2) {
      throw new Error('USER_METRIC_SPLIT_LAST_SERIES')
    }

    const moved = revise(metric, { conceptId: `concept-${newId()}` }, now)
    // A name of blanks trims to an empty string, which falls back to the series' name just as a
    // missing one does.
    const names = chosenName(displayName?.trim() || metric.displayName)
    // The chosen names are passed to the new trend only. The stored series is written without them
    // and so is not renamed.
    const trend = startTrend(snapshot, { ...moved, ...names }, now)
    // Series that stay may have been drawn on its lane.
    const redrawn = findRows(snapshot.groupSeriesLinks, 'anchorMetricId', metricId)
      .filter((link) => link.metricId !== metricId)
      .flatMap((link) =>
        findRows(snapshot.metrics, 'id', link.metricId).map((staying) =>
          linkSeries(snapshot, staying, staying, link.groupId, now),
        ),
      )
    const concept = trend.concepts[0]!
    // Holds the concept and the series as they were before the split, not the revised row.
    const operation = {
      ...journalOperation(
        'split',
        {
          sourceConceptId: conceptId,
          targetConceptId: concept.id,
          conceptBefore: [left],
          metricBefore: [metric],
          movedMetricIds: [metricId],
        },
        now,
        newId,
      ),
      sourceMetricId: metricId,
    }
    // The links are listed after the spread and would replace those of the new trend, so these are
    // repeated along with the redrawn ones.
    return {
      result: { concept, operation },
      changes: {
        ...trend,
        metrics: [moved],
        groupSeriesLinks: [...trend.groupSeriesLinks, ...redrawn],
        operations: [operation],
      },
    }
  }
}
