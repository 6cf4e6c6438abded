import type { UserMetricOperation } from '@/user-metrics/records'

type Change = Omit<UserMetricOperation, 'undoneAt'>

/** The series that the person took apart from others: nothing may join them again by itself. */
export function findSeparatedMetricIds(operations: readonly Change[]) {
  return new Set(
    operations
      .filter((operation) => operation.status === 'applied' && separates(operation))
      .flatMap(({ sourceMetricId, targetMetricId, payload }) => [
        sourceMetricId,
        targetMetricId,
        ...payload.movedMetricIds,
      ]),
  )
}

function separates({ type, payload }: Change) {
  return (
    ['split', 'ungroup', 'remove_member', 'dissolve_group'].includes(type) ||
    (type === 'reassign' && payload.preserveSeparateProject === true)
  )
}
