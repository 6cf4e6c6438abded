// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { apiClient } from '@/account/api-client'
import {
  loadAnnouncementState,
  markAnnouncementRead,
} from '@/onboarding/announcements/answered-announcements'
import { InAppAnnouncements } from '@/onboarding/announcements/in-app-announcements'
import { keyValue } from '@/platform/key-value'
import { clearKeyValue } from '@/platform/key-value.node'
import { links } from '@/platform/links'

vi.mock('expo-router', () => ({ useIsFocused: () => true }))

const publish = (data: unknown) =>
  vi.spyOn(apiClient, 'get').mockResolvedValue({ data, status: 200, headers: {} })

beforeEach(clearKeyValue)
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

test('a notice stays until it is answered, then never comes back', async () => {
  publish({ dialog: { id: 'd', body: '今晚维护' }, banner: { id: 'b', body: '新版已发布' } })
  const { unmount } = render(<InAppAnnouncements />)
  fireEvent.click(await screen.findByRole('button', { name: '知道了' }))
  expect(screen.queryByText('今晚维护')).toBeNull()
  fireEvent.click(await screen.findByRole('button', { name: '关闭公告' }))
  expect(screen.queryByText('新版已发布')).toBeNull()
  unmount()

  publish({ dialog: { id: 'd', body: '今晚维护' }, banner: { body: '没有编号' } })
  render(<InAppAnnouncements />)
  await screen.findByText('没有编号')
  expect(screen.queryByText('今晚维护')).toBeNull()
})

test('what the service sends in another form than text is left out', async () => {
  publish({
    dialog: { variant: 'important', title: { zh: '标题' }, body: '正文', icon: 7 },
    banner: 3,
  })
  render(<InAppAnnouncements />)
  await screen.findByText('重要更新')
  expect(screen.queryByRole('heading')).toBeNull()
  await screen.findByRole('button', { name: '我已了解' })
})

test.each([
  ['https://example.org/news', 1, 1],
  ['intent://call#Intent;end', 0, 1],
  ['', 0, 0],
])(
  'a second button that leads to "%s" opens %i page, with %i dialog left',
  async (linkUrl, opened, left) => {
    const open = vi.spyOn(links, 'open').mockResolvedValue()
    publish({ dialog: { body: '正文', secondaryLabel: '详情', secondaryAction: 'link', linkUrl } })
    render(<InAppAnnouncements />)
    fireEvent.click(await screen.findByRole('button', { name: '详情' }))
    expect(open).toHaveBeenCalledTimes(opened)
    expect(screen.queryAllByText('正文')).toHaveLength(left)
  },
)

test('the last 80 answers are remembered, whatever stood there before', async () => {
  await keyValue.set('announcement_read_ids_v1', '["a",1,"b","a"]')
  const ids = ['a', undefined, ...Array.from({ length: 79 }, (_, n) => `n${n}`)]
  await Promise.all(ids.map(markAnnouncementRead))
  const { readDialogIds } = await loadAnnouncementState()
  expect(readDialogIds.size).toBe(80)
  expect([readDialogIds.has('a'), readDialogIds.has('b')]).toEqual([true, false])
  await keyValue.set('announcement_read_ids_v1', 'not json')
  expect((await loadAnnouncementState()).readDialogIds.size).toBe(0)
})
