// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { buildGroups, type UploadGroup } from '@/capture/upload-tab/paper-groups'
import { useUploadWorkspace } from '@/capture/upload-tab/use-upload-workspace'
import type { LocalMedicalDocument } from '@/reports/papers/material-records'

const openCard = vi.fn<(group: UploadGroup) => void>()
const reload = vi.fn<() => void>()

beforeEach(() => void vi.clearAllMocks())
afterEach(cleanup)

const list = (reportIds: string[], documentIds: string[] = []) =>
  buildGroups({
    reports: reportIds.map((id) => ({ id, collectedAt: '2026-03-01' })),
    medicalDocuments: documentIds.map(
      (id) => ({ id, documentDate: '2026-03-01' }) as LocalMedicalDocument,
    ),
    medicalRecords: [],
    localImageArchives: [],
  })

function openWorkspace(...reportIds: string[]) {
  const { result, rerender } = renderHook(
    (groups) => useUploadWorkspace({ groups, openCard, reload }),
    { initialProps: list(reportIds) },
  )
  return {
    shown: () => result.current.selection?.id,
    visits: () => result.current.visits,
    host: () => result.current.host,
    choose: (id: string) => act(() => result.current.choose({ kind: 'report', id })),
    relist: (...papers: Parameters<typeof list>) => rerender(list(...papers)),
  }
}

test('the first paper is shown until the person chooses, and again once theirs is gone', () => {
  const { shown, choose, relist, host } = openWorkspace('a', 'b', 'c')
  expect(shown()).toBe('a')
  expect(openCard).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 'a' }))
  choose('b')
  relist(['a', 'b'])
  expect(shown()).toBe('b')

  act(() => host().onDirtyChange(true))
  relist(['a'])
  expect(shown()).toBe('b')
  act(() => host().onDirtyChange(false))
  expect(shown()).toBe('a')
})

test('a report with unsaved edits is asked before another takes its place', () => {
  const { shown, choose, host } = openWorkspace('a', 'b')
  let leave = () => {}
  act(() => host().onExitGuardChange((step) => (leave = step)))
  choose('b')
  expect(shown()).toBe('a')
  act(() => leave())
  expect(shown()).toBe('b')
})

test('a report that turns out to be a document gives way to it once the list holds it', () => {
  const { shown, relist, host } = openWorkspace('a', 'b')
  act(() => host().onConverted({ kind: 'medical-document', id: 'd' }))
  expect(reload).toHaveBeenCalledOnce()
  expect(shown()).toBe('a')
  relist(['b'], ['d'])
  expect(shown()).toBe('d')
})

test('whoever leaves the first report comes to it anew', () => {
  const { shown, visits, host } = openWorkspace('a')
  const before = visits()
  act(() => host().onExit())
  expect(shown()).toBe('a')
  expect(visits()).toBeGreaterThan(before)
})
