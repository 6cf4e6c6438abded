// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { files } from '@/platform/files'
import { ReportOriginalPreview } from '@/reports/photos/report-original-preview'
import { setCurrentUser } from '@/store/local-db'
import { imageLoads } from '@/ui/image-loads.fixture'

afterEach(cleanup)

test('where a photo can’t be shown, the page says why', async () => {
  setCurrentUser('ana')
  const show = (uri: string | null, syncState: 'queued' | null = null) => (
    <ReportOriginalPreview uri={uri} syncState={syncState} onPress={() => {}} />
  )
  const { container, rerender } = render(show(null))
  expect(container.textContent).toBe('这份资料没有可显示的原图')
  rerender(show(null, 'queued'))
  expect(container.textContent).toBe('图片待同步')

  await act(async () => rerender(show(`${files.documentDirectory}lab-reports/7.jpg`)))
  expect(container.textContent).toBe('点按放大原图')
  act(() => void imageLoads[0]!.onerror!(new Event('error')))
  expect(container.textContent).toBe('原图暂时无法显示，可打开详情查看')
  await act(async () => rerender(show(`${files.documentDirectory}lab-reports/8.jpg`)))
  expect(container.textContent).toBe('点按放大原图')
})
