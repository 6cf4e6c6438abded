import { useSegments } from 'expo-router'
import { type ComponentType, lazy, Suspense, useEffect } from 'react'
import type { LabHistoryRepairHostProps } from '@/lab-repair/repair-host'
import { isRepairOffered, useLabHistoryRepair } from '@/reports/repair-state'
import { startup } from '@/shell/app'
import type { ShellState } from '@/shell/startup'
import { onceNothingIsInHand } from '@/ui/work-in-hand'

// Most people never see it. Where its code can't be had, the repair goes on unseen until the next start.
const LabHistoryRepairHost = lazy<ComponentType<LabHistoryRepairHostProps>>(async () => {
  const host = await import('@/lab-repair/repair-host').catch(() => null)
  return { default: host?.LabHistoryRepairHost ?? (() => null) }
})

const useIsOnTabs = () => useSegments()[0] === '(tabs)'

/** What is shown of a repair while the person uses the app. */
export function RepairOverTabs({ userId }: { userId: string }) {
  const isOnTabs = useIsOnTabs()
  const { isAvailable } = useLabHistoryRepair()
  if (!isAvailable) return null
  return (
    <Suspense fallback={null}>
      <LabHistoryRepairHost userId={userId} isOnTabs={isOnTabs} />
    </Suspense>
  )
}

/** The last offer whose introduction has been shown in this run of the app. */
let introducedOffer: string | null = null

/**
 * Introduces the repair of all reports as soon as it is offered, once for each offer: whoever puts it off finds it
 * on its card. Nobody is taken out of a form for it, or loses a photo that is just coming in.
 */
export function useRepairIntroduction({ root, userId }: ShellState) {
  const repair = useLabHistoryRepair()
  const isOnTabs = useIsOnTabs()
  const isOffered = isRepairOffered(repair) && repair.repairScope === 'all'
  const offer = isOffered ? `${userId} ${repair.campaignKey}` : null
  useEffect(() => {
    if (!offer || offer === introducedOffer) return
    if (root === 'updateIntro') introducedOffer = offer
    else if (isOnTabs) return onceNothingIsInHand(startup.offerUpdateIntro)
  }, [offer, root, isOnTabs])
}
