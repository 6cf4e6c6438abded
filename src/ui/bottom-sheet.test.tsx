// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { type ReactNode, useState } from 'react'
import { TextInput } from 'react-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { alerts, answerAlert } from '@/platform/alerts.node'
import { setReduceMotion } from '@/platform/reduce-motion.node'
import { BottomSheet } from '@/ui/bottom-sheet'
import { Text } from '@/ui/text'
import { M } from '@/ui/tokens'
import { mayCloseSheets, useEditsInSheet } from '@/ui/unsaved-edits'

// The toolkit leaves animations out when it is being tested.
vi.hoisted(() => void vi.stubEnv('NODE_ENV', 'development'))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

function openSheet({
  children = <Text>content</Text>,
  ...options
}: { dismissable?: boolean; children?: ReactNode } = {}) {
  const onClose = vi.fn()
  const onDismiss = vi.fn()
  const draw = (visible: boolean) => (
    <BottomSheet {...options} visible={visible} onClose={onClose} onDismiss={onDismiss}>
      {children}
    </BottomSheet>
  )
  const { rerender } = render(draw(true))
  return { onClose, onDismiss, show: (visible: boolean) => rerender(draw(visible)) }
}

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

test.each([false, true])('reduced motion %s: one dismissal for each closing', async (reduced) => {
  setReduceMotion(reduced)
  const { onDismiss, show } = openSheet()
  await pass(M.duration.sheetOpen + 50)
  show(false)
  await pass(M.duration.sheetClose + 50)
  expect(screen.queryByText('content')).toBeNull()
  expect(onDismiss).toHaveBeenCalledTimes(1)
  await pass(1000)
  show(true)
  await pass(M.duration.sheetOpen + 50)
  expect(screen.getByText('content')).toBeTruthy()
  show(false)
  await pass(1000)
  expect(onDismiss).toHaveBeenCalledTimes(2)
})

function Form() {
  const [text, setText] = useState('')
  useEditsInSheet(text !== '')
  return <TextInput aria-label="note" value={text} onChangeText={setText} />
}
const goBack = () => act(async () => void fireEvent.keyUp(document, { key: 'Escape' }))

test('whoever presses beside a sheet keeps what they have typed there until they give it up', async () => {
  const { onClose } = openSheet({ children: <Form /> })
  await pass(1000)
  fireEvent.change(screen.getByLabelText('note'), { target: { value: 'left arm' } })
  await goBack()
  await act(async () => answerAlert('继续编辑'))
  expect(onClose).not.toHaveBeenCalled()
  await goBack()
  await act(async () => answerAlert('放弃修改'))
  expect(onClose).toHaveBeenCalledTimes(1)
  fireEvent.change(screen.getByLabelText('note'), { target: { value: '' } })
  await goBack()
  expect(onClose).toHaveBeenCalledTimes(2)
})

test('nobody is asked about edits that were saved while the sheet closes', async () => {
  setReduceMotion(false)
  const { show } = openSheet({ children: <Form /> })
  await pass(1000)
  fireEvent.change(screen.getByLabelText('note'), { target: { value: 'left arm' } })
  show(false)
  await goBack()
  expect(alerts.current()).toBeNull()
  expect(await mayCloseSheets()).toBe(true)
})

test('shown again while it closes, it stays and nobody is told', async () => {
  setReduceMotion(false)
  const { onDismiss, show } = openSheet()
  await pass(M.duration.sheetOpen + 50)
  show(false)
  await pass(M.duration.sheetClose - 100)
  show(true)
  await pass(1000)
  expect(screen.getByText('content')).toBeTruthy()
  expect(onDismiss).not.toHaveBeenCalled()
})

test.each([true, false])(
  'dismissable %s: the way back is heard or swallowed',
  async (dismissable) => {
    const { onClose } = openSheet({ dismissable })
    await pass(1000)
    fireEvent.keyUp(document, { key: 'Escape' })
    expect(onClose).toHaveBeenCalledTimes(dismissable ? 1 : 0)
  },
)
