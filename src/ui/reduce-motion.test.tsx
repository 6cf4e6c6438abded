// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { setReduceMotion } from '@/platform/reduce-motion.node'
import { BrandSpinner } from '@/ui/brand-spinner'
import { FloatView } from '@/ui/float-view'
import { PillCelebration } from '@/ui/pill-celebration'
import { PillPopView } from '@/ui/pill-pop-view'
import { RiseInView } from '@/ui/rise-in-view'
import { ScreenInSight } from '@/ui/screen-place'
import { SelectionMotion } from '@/ui/selection-motion'
import { TabIconMotion } from '@/ui/tab-icon-motion'
import { Text } from '@/ui/text'

// The toolkit skips every animation under test unless it takes the run for an ordinary one.
vi.hoisted(() => void vi.stubEnv('NODE_ENV', 'development'))

afterEach(() => {
  cleanup()
  setReduceMotion(false)
  vi.useRealTimers()
})

const lookOf = (text: string) => {
  const { opacity, transform } = screen.getByText(text).parentElement!.style
  return { opacity, transform }
}
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

test('what moves stands still at once when the person asks for it, and moves again after', async () => {
  vi.useFakeTimers()
  const { container } = render(
    <>
      <FloatView>
        <Text>float</Text>
      </FloatView>
      <RiseInView delay={100}>
        <Text>rise</Text>
      </RiseInView>
      <TabIconMotion active>
        <Text>tab</Text>
      </TabIconMotion>
      <BrandSpinner />
      <PillCelebration play={1} />
    </>,
  )
  const spinner = container.querySelector<HTMLElement>('[role=progressbar]')!
  const looks = () => [lookOf('float'), lookOf('rise'), lookOf('tab'), spinner.style.transform]
  const still = [
    { opacity: '', transform: 'translateY(0px)' },
    { opacity: '1', transform: 'translateY(0px)' },
    { opacity: '', transform: 'translateY(0px) scale(1)' },
    'rotate(0deg)',
  ]
  await pass(400)
  for (const [index, look] of looks().entries()) expect(look).not.toEqual(still[index])
  const withConfetti = container.childElementCount

  act(() => setReduceMotion(true))
  expect(looks()).toEqual(still)
  expect(container.childElementCount).toBe(withConfetti - 1)
  await pass(100)
  expect(looks()).toEqual(still)

  act(() => setReduceMotion(false))
  await pass(100)
  expect(spinner.style.transform).not.toBe('rotate(0deg)')
})

test('what moves without end rests while its screen is out of sight', async () => {
  vi.useFakeTimers()
  const screenOf = (isInSight: boolean) => (
    <ScreenInSight value={isInSight}>
      <FloatView>
        <Text>float</Text>
      </FloatView>
    </ScreenInSight>
  )
  const { rerender } = render(screenOf(true))
  await pass(400)
  expect(lookOf('float').transform).not.toBe('translateY(0px)')
  rerender(screenOf(false))
  await pass(400)
  expect(lookOf('float').transform).toBe('translateY(0px)')
  expect(vi.getTimerCount()).toBe(0)
  rerender(screenOf(true))
  await pass(400)
  expect(lookOf('float').transform).not.toBe('translateY(0px)')
})

test('a pill pops and a choice bounces when it changes, not when it appears', async () => {
  vi.useFakeTimers()
  const views = (active: boolean) => (
    <>
      <PillPopView active={active}>
        <Text>pill</Text>
      </PillPopView>
      <SelectionMotion active={active}>
        <Text>choice</Text>
      </SelectionMotion>
    </>
  )
  const scales = () => ['pill', 'choice'].map((text) => lookOf(text).transform)
  const resting = ['scale(1)', 'scale(1)']

  const { rerender } = render(views(true))
  await pass(100)
  expect(scales()).toEqual(resting)
  rerender(views(false))
  await pass(20)
  expect(scales()).toEqual(['scale(1)', expect.not.stringMatching(/^scale\(1\)$/)])
  await pass(2_000)
  rerender(views(true))
  await pass(60)
  for (const scale of scales()) expect(scale).not.toBe('scale(1)')
  await pass(2_000)
  expect(scales()).toEqual(resting)
})
