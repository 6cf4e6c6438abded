// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useCallback, useState } from 'react'
import { TextInput } from 'react-native'
import { afterEach, expect, test, vi } from 'vitest'
import type { ReportItem } from '@/results/report-item'
import { ItemRow, SnapshotItemDisplayRow } from '@/review/table/review-rows'

/** The name in each row that is drawn. */
const drawn = vi.hoisted(() => [] as string[])
vi.mock('@/review/table/result-summary', () => ({
  ResultSummary: ({ name }: { name: string }) => {
    drawn.push(name)
    return null
  },
}))

afterEach(cleanup)

const items = Array.from({ length: 100 }, (_, index): ReportItem => {
  const rawName = `C${index}`
  return { id: rawName, reportId: 'r', rawName, resultRaw: '1', verificationStatus: 'unverified' }
})

/** A report whose results are edited one at a time, as on its screen. */
function Report() {
  const [lines, setLines] = useState(items)
  const [edited, setEdited] = useState<ReportItem | null>(null)
  const [typed, setTyped] = useState('')
  const edit = useCallback((item: ReportItem) => setEdited(item), [])
  function save() {
    setLines(lines.map((line) => (line === edited ? { ...line, resultRaw: typed } : line)))
    setEdited(null)
  }
  return (
    <>
      {lines.map((item, index) => (
        <ItemRow key={item.id} item={item} index={index} last={index === 99} onEdit={edit} />
      ))}
      {edited && <TextInput value={typed} onChangeText={setTyped} onSubmitEditing={save} />}
    </>
  )
}

test('of 100 rows only the one that was changed is drawn again', () => {
  render(<Report />)
  expect(drawn.splice(0)).toHaveLength(100)
  fireEvent.click(screen.getByRole('button', { name: /C42/ }))
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '2' } })
  expect(drawn).toEqual([])
  fireEvent.keyDown(screen.getByRole('textbox'), { key: 'Enter' })
  expect(drawn).toEqual(['C42'])
  screen.getByRole('button', { name: /C42，结果 2/ })
})

test.each([
  ['qual', '阴性，参考 -'],
  ['text', '参考 -'],
] as const)('beside a dash, a %s result says "%s"', (componentKind, spoken) => {
  const item = { ...items[0]!, componentKind, resultRaw: '-', referenceRangeRaw: '-' }
  render(<ItemRow item={item} index={0} last onEdit={() => {}} />)
  expect(screen.getByRole('button').getAttribute('aria-valuetext')).toBe(spoken)
})

test('a saved result tells of its trend, and reads it again without opening the editor', () => {
  const [onEdit, onRetryTrend] = [vi.fn<() => void>(), vi.fn<() => void>()]
  const show = (trend: Partial<Parameters<typeof SnapshotItemDisplayRow>[0]>) => (
    <SnapshotItemDisplayRow
      item={items[0]!}
      index={0}
      last
      onEdit={onEdit}
      onRetryTrend={onRetryTrend}
      {...trend}
    />
  )
  const { container, rerender } = render(show({ trendStatus: 'loading' }))
  expect(container.textContent).toContain('正在读取趋势…')
  rerender(show({ trendStatus: 'error', trendDisplayName: 'C3' }))
  expect(container.textContent).toContain('趋势暂时无法读取')
  fireEvent.click(screen.getByText('重试'))
  expect(onRetryTrend).toHaveBeenCalledOnce()
  expect(onEdit).not.toHaveBeenCalled()
  rerender(show({ trendStatus: 'ready' }))
  expect(container.textContent).toBe('')
})
