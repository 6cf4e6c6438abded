// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { files } from '@/platform/files'
import { LegacyCompatibleImage } from '@/store/legacy-compatible-image'
import { publishLegacyRecovery } from '@/store/legacy-recovery-status'
import { setCurrentUser } from '@/store/local-db'
import { imageLoads } from '@/ui/image-loads.fixture'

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
