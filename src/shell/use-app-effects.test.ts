// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { startSignedInWork, stopSignedInWork, tellSignedOut } from '@/shell/account-rooms'
import { startup } from '@/shell/app'
import type { ShellState } from '@/shell/startup'
import { useAppEffects } from '@/shell/use-app-effects'

vi.mock('@/shell/account-rooms')
vi.mock('@/shell/update-check')

it('goes on with the work of an account that the service confirms, and ends it with the next one', () => {
  const signedOut = startup.getState()
  const ana: ShellState = { ...signedOut, root: 'authenticated', userId: 'ana' }
  const { rerender } = renderHook(useAppEffects, { initialProps: ana })
  rerender({ ...ana, cloudBackupEnabled: true })
  expect(startSignedInWork).toHaveBeenCalledTimes(2)
  expect(stopSignedInWork).not.toHaveBeenCalled()

  rerender({ ...ana, userId: 'ben' })
  const [stopped] = vi.mocked(stopSignedInWork).mock.invocationCallOrder
  expect(stopped).toBeLessThan(vi.mocked(startSignedInWork).mock.invocationCallOrder[2]!)

  expect(tellSignedOut).not.toHaveBeenCalled()
  rerender({ ...signedOut, root: 'unauthenticated' })
  expect(tellSignedOut).toHaveBeenCalledTimes(1)
})
