import { assignLocalObservationToCoreIndicator } from '@/reports/core-indicator-assignment'
import type { TrendAssignmentChoice } from '@/review/destinations/trend-choice'
import type { ReportUserMetricAssignment } from '@/user-metrics/record-listings'
import { reassignUserMetricMemberships } from '@/user-metrics/repository'

/** Moves a result that was saved without its line to another trend, and those like it from now on. */
export async function moveSavedResult(
  { membershipId, sourceObservationId }: ReportUserMetricAssignment,
  choice: TrendAssignmentChoice,
) {
  if (choice.mode === 'core') {
    await assignLocalObservationToCoreIndicator(sourceObservationId, choice.indicator)
    return
  }
  await reassignUserMetricMemberships({
    membershipIds: [membershipId],
    targetMetricId: choice.mode === 'existing' ? choice.targetMetricId : undefined,
    newMetricName: choice.mode === 'new' ? choice.newMetricName : undefined,
    allowProjectLane: choice.mode === 'existing',
    remember: true,
  })
}
