// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { publishLegacyRecovery } from '@/store/legacy-recovery-status'
import { clearCurrentUser, setCurrentUser } from '@/store/local-db'
import { useRecoveredDetail } from '@/store/use-recovered-detail'

beforeEach(() => {
  vi.useFakeTimers()
  clearCurrentUser()
  setCurrentUser('ana')
})

afterEach(() => vi.useRealTimers())

/** Reads that end when they are told to, and what the screen got. */
function openDetail(firstId: string | undefined) {
  const ends: ((data: string | null) => void)[] = []
  const read = () =>
    new Promise<{ data: string | null }>((resolve) => {
      ends.push((data) => resolve({ data }))
    })
  const shown: (string | null)[] = []
  const hook = renderHook(
    ({ id }) =>
      useRecoveredDetail(
        id,
        read,
        (detail) => shown.push(detail),
        () => shown.push(null),
      ),
    { initialProps: { id: firstId } },
  )
  const end = (read: number, data: string | null) => act(async () => ends[read]!(data))
  return { ...hook, ends, shown, end }
}

test('another record shows loading at once, and what was read for the one before is dropped', async () => {
  const { result, rerender, shown, end } = openDetail('a')
  rerender({ id: 'b' })
  expect(result.current).toMatchObject({ loading: true, failed: false })
  await end(1, 'record b')
  await end(0, 'record a')
  expect(shown).toEqual([null, null, 'record b'])
  expect(result.current).toMatchObject({ loading: false, failed: false })
})

test('a record that is not there is looked for twice more, and again when rows were recovered', async () => {
  const { result, ends, shown, end } = openDetail('a')
  for (const read of [0, 1, 2]) {
    await end(read, null)
    expect(result.current).toMatchObject({ loading: false, failed: true })
    await act(() => vi.advanceTimersByTimeAsync(60_000))
  }
  expect(ends).toHaveLength(3)

  act(() => publishLegacyRecovery('another account'))
  expect(ends).toHaveLength(3)
  act(() => publishLegacyRecovery('ana'))
  await end(3, 'recovered')
  expect(shown).toEqual([null, 'recovered'])
  expect(result.current.failed).toBe(false)
})

test('what was read for one account never reaches the next', async () => {
  const { rerender, shown, end } = openDetail('a')
  setCurrentUser('ben')
  await end(0, "ana's")
  expect(shown).toEqual([null])
  rerender({ id: 'a' })
  await end(1, "ben's")
  expect(shown).toEqual([null, null, "ben's"])
})

test('an address without an id fails', async () => {
  const { result } = openDetail(undefined)
  await act(async () => {})
  expect(result.current.failed).toBe(true)
})
