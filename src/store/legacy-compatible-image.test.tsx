// @vitest-environment jsdom
import { act, cleanup, render, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { files } from '@/platform/files'
import { captureAccountSession } from '@/store/account-session'
import { reportLegacyImageReadResult } from '@/store/image-read-journal'
import { LegacyCompatibleImage } from '@/store/legacy-compatible-image'
import { publishLegacyRecovery } from '@/store/legacy-recovery-status'
import { setCurrentUser } from '@/store/local-db'
import { imageLoads } from '@/ui/image-loads.fixture'

vi.mock('@/store/image-read-journal', () => ({
  reportLegacyImageReadResult: vi.fn(async () => {}),
}))

afterEach(cleanup)

test('an image that failed loads anew once the recovery of older files has got on', async () => {
  setCurrentUser('ana')
  const onError = vi.fn<() => void>()
  const uri = `${files.documentDirectory}lab-reports/7.jpg`
  await act(async () => render(<LegacyCompatibleImage uri={uri} onError={onError} />))
  act(() => publishLegacyRecovery('ana'))
  expect(imageLoads.map(({ src }) => src)).toEqual([uri])

  act(() => void imageLoads[0]!.onerror!(new Event('error')))
  expect(onError).toHaveBeenCalledOnce()
  act(() => publishLegacyRecovery('ben'))
  expect(imageLoads).toHaveLength(1)
  act(() => publishLegacyRecovery('ana'))
  expect(imageLoads).toHaveLength(2)
})

test('the journal hears of an image that has a place in the record, and of where it lies by now', async () => {
  setCurrentUser('ana')
  const stored = 'file:///old/Documents/photos/7.jpg'
  const uri = `${files.documentDirectory}photos/7.jpg`
  await act(async () => render(<LegacyCompatibleImage uri={stored} />))
  act(() => void imageLoads.at(-1)!.onerror!(new Event('error')))
  expect(reportLegacyImageReadResult).not.toHaveBeenCalled()

  const photo = { table: 'photos', id: '7', field: 'thumb_uri' } as const
  await act(async () => render(<LegacyCompatibleImage uri={stored} {...photo} />))
  act(() => void imageLoads.at(-1)!.onload!(new Event('load')))
  const context = { ...captureAccountSession(), ...photo, uri }
  await waitFor(() =>
    expect(reportLegacyImageReadResult).toHaveBeenCalledExactlyOnceWith(context, true),
  )
})
