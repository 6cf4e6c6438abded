import { keyValue } from '@/platform/key-value'

/** Which introductions an account has seen on this device. They go with the account. */
function seenMark(prefix: string) {
  return {
    has: async (userId: string) => (await keyValue.get(`${prefix}:${userId}`)) === 'true',
    set: (userId: string) => keyValue.set(`${prefix}:${userId}`, 'true'),
  }
}

export const onboardingSeen = seenMark('onboarding_seen_v1')
export const timelineRecordsIntroSeen = seenMark('timeline_records_onboarding_seen_v1')
