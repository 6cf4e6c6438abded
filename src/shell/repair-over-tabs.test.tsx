// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { imagePicker } from '@/platform/image-picker.node'
import type { PickedImage } from '@/platform/image-picker.types'
import { IDLE_LAB_HISTORY_REPAIR_STATE, publish } from '@/reports/repair-state'
import { startup } from '@/shell/app'
import { useRepairIntroduction } from '@/shell/repair-over-tabs'
import { pickImage } from '@/ui/pick-image'

vi.mock('expo-router', () => ({ useSegments: () => ['(tabs)', 'upload'] }))

test('the introduction of a repair waits until a photo has come in', async () => {
  vi.useFakeTimers()
  const introduce = vi.spyOn(startup, 'offerUpdateIntro')
  const chosen = Promise.withResolvers<PickedImage[]>()
  vi.spyOn(imagePicker, 'pickFromLibrary').mockReturnValueOnce(chosen.promise)
  const picked = pickImage('gallery')
  publish({
    ...IDLE_LAB_HISTORY_REPAIR_STATE,
    availabilityResolved: true,
    isAvailable: true,
    campaignKey: 'spring',
    repairScope: 'all',
    totalReports: 12,
  })
  const state = { ...startup.getState(), root: 'authenticated', userId: 'mei' } as const
  renderHook(() => useRepairIntroduction(state))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(introduce).not.toHaveBeenCalled()
  chosen.resolve([])
  await picked
  await vi.advanceTimersByTimeAsync(2000)
  expect(introduce).toHaveBeenCalledTimes(1)
  vi.useRealTimers()
})
