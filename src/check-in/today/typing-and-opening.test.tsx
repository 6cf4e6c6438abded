// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { useTodayEditorTransition } from '@/check-in/today/use-editor-transition'
import { useTypedNumber } from '@/check-in/today/use-typed-number'
import { TEMPERATURE_LIMITS } from '@/check-in/typed-number'

test('a number keeps its text while it is typed, and gives way to another one', () => {
  const { result } = renderHook(() => {
    const [stored, setStored] = useState('36.5')
    return { stored, setStored, ...useTypedNumber(stored, setStored, TEMPERATURE_LIMITS) }
  })
  const type = (text: string) => act(() => result.current.type(text))
  type('385')
  // Not the 38 that it began with.
  expect(result.current).toMatchObject({ text: '385', isValid: false, stored: '' })
  type('37,')
  expect(result.current).toMatchObject({ text: '37,', isValid: true, stored: '37,' })
  // As it comes back from the record.
  act(() => result.current.setStored('37'))
  expect(result.current.text).toBe('37,')
  act(() => result.current.setStored('38.2'))
  expect(result.current.text).toBe('38.2')
})

test('an editor begins at its top once for each opening', async () => {
  const scrollTo = vi.fn()
  const page = { current: { scrollTo } }
  const { result } = renderHook(() => useTodayEditorTransition(page, true))
  const frame = () => act(() => new Promise((done) => requestAnimationFrame(done)))
  result.current.align()
  await frame()
  expect(scrollTo).not.toHaveBeenCalled()

  result.current.prepare()
  result.current.prepare()
  result.current.align()
  // A field that has grown.
  result.current.align()
  await frame()
  expect(scrollTo).toHaveBeenCalledOnce()
})
