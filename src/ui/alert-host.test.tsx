// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { alerts } from '@/platform/alerts'
import { AlertHost } from '@/ui/alert-host'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

test('alerts come one after the other, and a double press answers only one', async () => {
  render(<AlertHost />)
  const first = alerts.show('保存失败')
  const second = alerts.show('删除？', '无法恢复', [{ text: '取消' }, { text: '删除' }])
  await pass(0)
  expect(screen.queryByText('删除？')).toBeNull()
  const button = screen.getByRole('button', { name: '确认' })
  fireEvent.click(button)
  fireEvent.click(button)
  expect(await first).toBe(0)
  await pass(100)
  expect(screen.queryByText('删除？')).toBeNull()
  await pass(1000)
  fireEvent.click(screen.getByRole('button', { name: '删除' }))
  expect(await second).toBe(1)
  await pass(1000)
  expect(screen.queryByText('删除？')).toBeNull()
})

test('a press beside the card dismisses, which answers no button', async () => {
  const { baseElement } = render(<AlertHost />)
  const answer = alerts.show('离开？', '', [{ text: '离开' }])
  await pass(0)
  const ground = baseElement.querySelector('[aria-hidden=true]')
  if (!ground) throw new Error('Nothing lies behind the card')
  fireEvent.mouseDown(ground, { buttons: 1 })
  fireEvent.mouseUp(ground)
  expect(await answer).toBe(-1)
})
