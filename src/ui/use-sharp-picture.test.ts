// @vitest-environment jsdom
import { createCanvas } from '@napi-rs/canvas'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { files } from '@/platform/files'
import { pictures } from '@/platform/pictures'
import { useSharpPicture } from '@/ui/use-sharp-picture'

async function open(width: number, height: number) {
  const source = `${files.cacheDirectory}${width}.jpg`
  await files.writeBytes(source, await createCanvas(width, height).encode('jpeg'))
  const { result, unmount } = renderHook(() => useSharpPicture(source))
  await waitFor(() => expect(result.current?.uri).toBeTruthy(), { timeout: 20_000 })
  expect(result.current!.size).toEqual({ width, height })
  return { source, uri: result.current!.uri!, unmount }
}

test('a photo is shown as it is, and one that no phone could hold as a reduced copy for that long', async () => {
  const usual = await open(400, 300)
  expect(usual.uri).toBe(usual.source)
  usual.unmount()

  const { source, uri, unmount } = await open(8000, 6000)
  expect(await pictures.measure(uri)).toEqual({ width: 4096, height: 3072 })
  unmount()
  await waitFor(async () => expect(await files.info(uri)).toBeNull())
  expect(await files.info(source)).not.toBeNull()
  expect(await files.info(usual.source)).not.toBeNull()
})
