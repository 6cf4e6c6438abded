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

const finishUpdateIntro = (target?: 'trends') =>
  startup.finishUpdateIntro(target === 'trends' ? 'metrics' : 'today')

interface IntroductionProps {
  gate: 'onboarding' | 'timelineRecordsIntro' | 'updateIntro'
  userId: string | null
}

/** What stands in front of the tabs, once for each account or repair. */
export function Introduction({ gate, userId }: IntroductionProps) {
  return (
    <Suspense fallback={<BrandLoading markSize={120} />}>
      {gate === 'onboarding' && <OnboardingScreen onDone={finishOnboarding} />}
      {gate === 'timelineRecordsIntro' && (
        <UpdateIntroScreen onDone={startup.finishTimelineRecordsIntro} />
      )}
      {gate === 'updateIntro' && <UpdateIntroScreen userId={userId} onDone={finishUpdateIntro} />}
    </Suspense>
  )
}
