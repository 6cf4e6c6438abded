// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { createPrivacyStroke } from '@/capture/privacy-mask/privacy-redaction'
import { LostPhotoThumb } from '@/capture/upload-tab/lost-photo-thumb'
import { pictures } from '@/platform/pictures'

afterEach(cleanup)

const size = { width: 900, height: 1200 }
const name = createPrivacyStroke('name', [{ x: 0.5, y: 0.5 }], 0.1)

test.each([
  ['nothing painted over', [], size, { images: 1, lines: 0 }],
  ['a name painted over', [name], size, { images: 1, lines: 2 }],
  ['a name painted over, and nobody can tell where', [name], null, { images: 0, lines: 0 }],
])('a photo with %s', async (_, masks, measured, expected) => {
  vi.spyOn(pictures, 'measure').mockImplementation(async () => {
    if (!measured) throw new Error('PICTURE_UNREADABLE')
    return measured
  })
  const photo = { uri: 'file:///photo.jpg', note: { source: 'camera' as const, masks } }
  const { container } = render(<LostPhotoThumb photo={photo} />)
  await act(() => new Promise((done) => setTimeout(done)))
  const count = (kind: string) => container.querySelectorAll(kind).length
  expect({ images: count('img'), lines: count('path') }).toEqual(expected)
})
