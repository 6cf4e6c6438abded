import { lazy, Suspense } from 'react'
import { startup } from '@/shell/app'
import { BrandLoading } from '@/ui/brand-loading'

// Who has been here before loads none of them.
const OnboardingScreen = lazy(async () => ({
  default: (await import('@/onboarding/onboarding-screen')).OnboardingScreen,
}))
const UpdateIntroScreen = lazy(async () => ({
  default: (await import('@/lab-repair/update-intro-screen')).UpdateIntroScreen,
}))

/** The first tabs open with the medicine that was just saved. */
async function finishOnboarding() {
  const { clearPrimaryTabWarmups } = await import('@/shell/tab-warmups')
  clearPrimaryTabWarmups()
  await startup.finishOnboarding()
}

/** What stands between the sign-in and the tabs, once for each account. */
export function Introduction({ gate }: { gate: 'onboarding' | 'timelineRecordsIntro' }) {
  return (
    <Suspense fallback={<BrandLoading markSize={120} />}>
      {gate === 'onboarding' ? (
        <OnboardingScreen onDone={finishOnboarding} />
      ) : (
        <UpdateIntroScreen onDone={startup.finishTimelineRecordsIntro} />
      )}
    </Suspense>
  )
}
