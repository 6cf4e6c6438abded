import { useIsFocused, useRouter } from 'expo-router'
import { useEffect, useEffectEvent, useMemo, useState, useSyncExternalStore } from 'react'
import { useReportTrendSnapshot } from '@/review/destinations/report-trends'
import { useReportTrends } from '@/review/destinations/use-report-trends'
import type { ReportConversion } from '@/review/draft/report-polling'
import { createReportReview, type ReportExit } from '@/review/draft/report-review'
import { reviewDraftChanged } from '@/review/draft/review-draft'
import { useGoBack } from '@/ui/use-go-back'
import { useHeldScreen } from '@/ui/use-unsaved-edits'

/** Runs the step that leads away, once the person is done with their edits. */
export type ReportExitGuard = (leave: () => void) => void

export interface ReportHost {
  /** Shown inside another screen, which is told what happens instead of the router. */
  embedded?: boolean
  /** False while the screen around it shows something else. */
  active?: boolean
  onExit?: () => void
  /** True while the report must not be swept away: it has unsaved edits, or is being saved. */
  onDirtyChange?: (isHeld: boolean) => void
  onConverted?: (conversion: ReportConversion) => void
  onExitGuardChange?: (guard: ReportExitGuard | null) => void
}

/** The report of this id, for as long as the screen shows it. */
export function useReportReview(id: string, host: ReportHost) {
  const { active = true, onDirtyChange, onExitGuardChange } = host
  const trendSnapshot = useReportTrendSnapshot(id)
  const [review] = useState(() => createReportReview(id, trendSnapshot.prepareSave))
  const state = useSyncExternalStore(review.subscribe, review.getState)
  const trends = useReportTrends(id, state, trendSnapshot)
  const { progress, saved, draft, material, isBusy, exit } = state
  const isDirty = useMemo(() => draft !== null && reviewDraftChanged(draft), [draft])
  const isHeld = isDirty || isBusy
  const leaveBy = useLeaveBy(host)

  useEffect(() => review.open(), [review])

  const isFollowed = useIsFocused() && active && progress === 'open'
  const isRead = isFollowed && !saved && !material && draft !== null
  useEffect(() => (isRead ? review.followReading() : undefined), [review, isRead])
  const isSaved = isFollowed && saved !== null
  useEffect(() => (isSaved ? review.followSaved() : undefined), [review, isSaved])

  const ask = ({ repeat }: { repeat: () => void }) =>
    void review.leave({ to: 'held-back', go: repeat })
  // The edits are kept as they are made: behind another tab they keep nobody from anything.
  useHeldScreen(isHeld && !exit, ask, isHeld && isFollowed)
  const leave = useEffectEvent(leaveBy)
  useEffect(() => {
    if (exit) leave(exit)
  }, [exit])

  useEffect(() => onDirtyChange?.(isHeld), [onDirtyChange, isHeld])
  useEffect(() => {
    onExitGuardChange?.((go) => void review.leave({ to: 'held-back', go }))
    return () => onExitGuardChange?.(null)
  }, [review, onExitGuardChange])

  return { review, state, isDirty, trends }
}

function useLeaveBy({ embedded = false, onExit, onConverted }: ReportHost) {
  const router = useRouter()
  const goBack = useGoBack()
  return function leaveBy(exit: ReportExit) {
    if (exit.to === 'held-back') return exit.go()
    if (exit.to === 'document') {
      const { kind, id } = exit.conversion
      if (embedded) onConverted?.(exit.conversion)
      else router.replace(`/${kind}/${encodeURIComponent(id)}`)
    } else if (embedded) {
      onExit?.()
    } else if (exit.to === 'upload') {
      // The tabs lie below: a replacement would lay a second set of them on top.
      router.dismissTo('/upload')
    } else {
      goBack()
    }
  }
}
