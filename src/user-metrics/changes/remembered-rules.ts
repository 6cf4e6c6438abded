import { findRow } from '@/store/row-look-up'
import type { UserMetricPlan } from '@/user-metrics/change-set'
import { journalOperation } from '@/user-metrics/operation-payload'

/** Results with the rule's signature no longer go to its series by themselves. */
export function removeUserMetricRule(ruleId: string): UserMetricPlan<void> {
  return (snapshot, now, newId) => {
    const rule = findRow(snapshot.rules, 'id', ruleId)
    if (!rule) throw new Error('USER_METRIC_RULE_NOT_FOUND')
    const operation = journalOperation('remove_rule', { ruleIds: [ruleId] }, now, newId)
    return {
      result: undefined,
      changes: {
        rules: [{ ...rule, disabledAt: now, updatedAt: now }],
        operations: [{ ...operation, sourceMetricId: rule.metricId }],
      },
    }
  }
}
