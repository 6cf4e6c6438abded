// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { passTime, stopClock } from '@/platform/clock.node'
import { playedHaptics } from '@/platform/haptics.node'
import { ConfirmDialog } from '@/ui/confirm-dialog'
import { DeleteAccountDialog } from '@/ui/delete-account-dialog'

beforeEach(() => {
  stopClock('2026-03-01T08:00:00Z')
  passTime(1000)
  playedHaptics.length = 0
})
afterEach(cleanup)

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

test('takes one press until the confirmed work has ended, whether it went well or not', async () => {
  const onClose = vi.fn()
  const works = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  const onConfirm = vi.fn(() => works[onConfirm.mock.calls.length - 1]?.promise)
  render(
    <ConfirmDialog
      visible
      title="删除？"
      confirmLabel="删除"
      onConfirm={onConfirm}
      onClose={onClose}
    />,
  )
  press('删除')
  press('删除')
  press('取消')
  expect(onConfirm).toHaveBeenCalledTimes(1)
  expect(onClose).not.toHaveBeenCalled()

  await act(async () => works[0]?.resolve())
  press('删除')
  expect(onConfirm).toHaveBeenCalledTimes(2)
  await act(async () => works[1]?.resolve())
  press('取消')
  expect(onClose).toHaveBeenCalledTimes(1)
})

test.each([true, false])('destructive %s: warns at each opening, or never', async (destructive) => {
  const draw = (visible: boolean) => (
    <ConfirmDialog
      visible={visible}
      destructive={destructive}
      title="移出？"
      confirmLabel="移出"
      onConfirm={() => {}}
      onClose={() => {}}
    />
  )
  const { rerender } = render(draw(true))
  for (const visible of [true, false, true]) {
    await act(async () => passTime(100))
    rerender(draw(visible))
  }
  await act(async () => {})
  expect(playedHaptics).toEqual(destructive ? ['warning', 'warning'] : [])
})

test('deleting the account has to be acknowledged anew at each opening', () => {
  const onConfirm = vi.fn()
  const draw = (visible: boolean) => (
    <DeleteAccountDialog visible={visible} onConfirm={onConfirm} onClose={() => {}} />
  )
  const { rerender } = render(draw(true))
  press('删除账号')
  expect(onConfirm).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('checkbox'))
  rerender(draw(false))
  rerender(draw(true))
  expect(screen.getByRole('checkbox').getAttribute('aria-checked')).toBe('false')
  press('删除账号')
  expect(onConfirm).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('checkbox'))
  press('删除账号')
  expect(onConfirm).toHaveBeenCalledOnce()
})
