import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { findRow } from '@/store/row-look-up'
import { revise, type UserMetricPlan } from '@/user-metrics/change-set'
import { journalOperation, metricBefore } from '@/user-metrics/operation-payload'
import { requireGroup, requireMetric } from '@/user-metrics/snapshot-queries'

export function renameUserMetric(metricId: string, name: string): UserMetricPlan<void> {
  return (snapshot, now, newId) => {
    const metric = requireMetric(snapshot, metricId)
    const operation = journalOperation('rename', { sourceBefore: metricBefore(metric) }, now, newId)
    return {
      result: undefined,
      changes: {
        metrics: [revise(metric, chosenName(name), now)],
        operations: [{ ...operation, sourceMetricId: metricId }],
      },
    }
  }
}

/** Renames a trend, found by its own id or else by that of a concept in it. The concepts keep their names. */
export function renameUserMetricConcept(id: string, name: string): UserMetricPlan<void> {
  return (snapshot, now, newId) => {
    const group =
      findRow(snapshot.groups, 'id', id) ??
      requireGroup(snapshot, findRow(snapshot.groupMembers, 'conceptId', id)?.groupId ?? id)
    const payload = { sourceConceptId: id, groupBefore: [group] }
    return {
      result: undefined,
      changes: {
        groups: [revise(group, chosenName(name), now)],
        operations: [journalOperation('rename', payload, now, newId)],
      },
    }
  }
}

/** A name as the person typed it, in the two forms in which it is stored. */
export function chosenName(name: string) {
  const displayName = name.trim()
  if (!displayName) throw new Error('USER_METRIC_NAME_REQUIRED')
  return { displayName, normalizedName: normalizeUserMetricText(displayName) }
}
