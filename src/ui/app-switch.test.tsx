// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Pressable } from 'react-native'
import { afterEach, expect, test, vi } from 'vitest'
import { passTime, stopClock } from '@/platform/clock.node'
import { playedHaptics } from '@/platform/haptics.node'
import { AppSwitch } from '@/ui/app-switch'

afterEach(cleanup)

test.each([
  { value: false, disabled: false, asked: [[true]], felt: ['medium'] },
  { value: true, disabled: false, asked: [[false]], felt: ['medium'] },
  { value: true, disabled: true, asked: [], felt: [] },
])('on $value, disabled $disabled: the row behind it hears nothing', async (state) => {
  stopClock('2026-03-01T08:00:00Z')
  passTime(1000)
  playedHaptics.length = 0
  const onValueChange = vi.fn()
  const onRowPress = vi.fn()
  render(
    <Pressable onPress={onRowPress}>
      <AppSwitch value={state.value} disabled={state.disabled} onValueChange={onValueChange} />
    </Pressable>,
  )
  const control = screen.getByRole('switch')
  expect(control.getAttribute('aria-checked')).toBe(String(state.value))
  await act(async () => void fireEvent.click(control))
  expect(onValueChange.mock.calls).toEqual(state.asked)
  expect(playedHaptics).toEqual(state.felt)
  expect(onRowPress).not.toHaveBeenCalled()
})
