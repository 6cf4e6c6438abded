// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { buildGroups } from '@/capture/upload-tab/paper-groups'
import { useOpenCards } from '@/capture/upload-tab/use-open-cards'

const others = { medicalRecords: [], medicalDocuments: [], localImageArchives: [] }
/** The card of one visit with its reports, of which the newest names it. */
const visitWith = (...dates: string[]) =>
  buildGroups({ ...others, reports: dates.map((date) => ({ id: date, collectedAt: date })) })[0]!

test('an opened visit stays open when another paper of it arrives, until it is closed', () => {
  const { result } = renderHook(useOpenCards)
  const toggle = (...dates: string[]) => act(() => result.current.toggle(visitWith(...dates)))
  toggle('2026-03-01')
  const larger = ['2026-03-02', '2026-03-01']
  expect(result.current.isOpen(visitWith(...larger))).toBe(true)
  expect(result.current.isOpen(visitWith('2026-01-01'))).toBe(false)
  toggle(...larger)
  expect(result.current.isOpen(visitWith(...larger))).toBe(false)
})
