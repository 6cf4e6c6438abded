// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react'
import { Animated } from 'react-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useEntranceAnimation } from '@/account/use-entrance-animation'
import { setReduceMotion } from '@/platform/reduce-motion.node'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const parts = ['wash', 'mark', 'title', 'body', 'actions'] as const

function Screen({ page }: { page: number }) {
  const entrance = useEntranceAnimation(page)
  return parts.map((part) => <Animated.View key={part} testID={part} style={entrance[part]} />)
}

const opacities = () => parts.map((part) => Number(screen.getByTestId(part).style.opacity || 1))
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const hidden = [0, 0, 0, 0, 0]
const shown = [1, 1, 1, 1, 1]

test('every part comes in, again for another key, and at once where motion is reduced', async () => {
  setReduceMotion(false)
  const { rerender } = render(<Screen page={1} />)
  expect(opacities()).toEqual(hidden)
  await pass(1500)
  expect(opacities()).toEqual(shown)

  rerender(<Screen page={2} />)
  await pass(16)
  expect(Math.max(...opacities())).toBeLessThan(0.2)
  act(() => setReduceMotion(true))
  await pass(16)
  expect(opacities()).toEqual(shown)
})
