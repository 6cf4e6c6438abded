import { revise, type UserMetricPlan } from '@/user-metrics/change-set'
import { conceptBefore, journalOperation, metricSnapshot } from '@/user-metrics/operation-payload'
import type { UserMetricConcept, UserMetricOperation } from '@/user-metrics/records'
import { chosenName } from '@/user-metrics/renaming'
import { findRows } from '@/user-metrics/row-look-up'
import { requireConcept, requireMetric } from '@/user-metrics/snapshot-queries'

/**
 * Gives one of several series of a concept a concept of its own. That one is shown as a trend from now on,
 * and has its rows as such from the next opening of the database.
 */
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
    if (siblings.filter(({ state }) => state === 'active').length < 2) {
      throw new Error('USER_METRIC_SPLIT_LAST_SERIES')
    }

    const concept = {
      id: `concept-${newId()}`,
      ...chosenName(displayName?.trim() || metric.displayName),
      revision: 1,
      createdAt: now,
      updatedAt: now,
    }
    const operation = {
      ...journalOperation(
        'split',
        {
          sourceConceptId: conceptId,
          targetConceptId: concept.id,
          conceptBefore: [conceptBefore(left)],
          metricBefore: [metricSnapshot(metric)],
          movedMetricIds: [metricId],
        },
        now,
        newId,
      ),
      sourceMetricId: metricId,
    }
    return {
      result: { concept, operation },
      changes: {
        concepts: [concept],
        metrics: [revise(metric, { conceptId: concept.id }, now)],
        operations: [operation],
      },
    }
  }
}
