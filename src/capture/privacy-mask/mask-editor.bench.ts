// @vitest-environment jsdom
import { createCanvas } from '@napi-rs/canvas'
import { act, cleanup, render } from '@testing-library/react'
import { createElement } from 'react'
import { expect, test } from 'vitest'
import { createMaskEditor } from '@/capture/privacy-mask/mask-editor'
import { ActiveStroke, MaskLayer } from '@/capture/privacy-mask/mask-layer'
import { MaskLoupe } from '@/capture/privacy-mask/mask-loupe'
import { createPrivacyStroke, type PrivacyStroke } from '@/capture/privacy-mask/privacy-redaction'
import { renderRedactedCopy } from '@/capture/privacy-mask/redacted-copy'
import { files } from '@/platform/files'
import { pictures } from '@/platform/pictures'

/** The first words of each row, painted over in a hurry. */
const strokes = Array.from({ length: 96 }, (_, row): PrivacyStroke => {
  const points = Array.from({ length: 200 }, (__, step) => ({
    x: 0.05 + (step / 200) * 0.2,
    y: (row + 0.5 + 0.3 * Math.sin(step / 3)) / 96,
  }))
  return createPrivacyStroke(`${row}`, points, 0.01)
})

test('covering 96 strokes on 12 megapixels, and decoding and encoding the picture', async ({
  bench,
}) => {
  const size = { width: 4000, height: 3000 }
  const canvas = createCanvas(size.width, size.height)
  const context = canvas.getContext('2d')
  for (let y = 0; y < 100; y++)
    for (let x = 0; x < 40; x++) {
      context.fillStyle = `hsl(${x * y} 60% 80%)`
      context.fillRect(x * 100, y * 30, 100, 30)
      context.fillStyle = '#222'
      context.fillText(`WBC ${x * y}`, x * 100, y * 30 + 20)
    }
  const sourceUri = `${files.cacheDirectory}photo.jpg`
  await files.writeBytes(sourceUri, await canvas.encode('jpeg', 85))

  const result = await bench.compare(
    bench('cover', async () => {
      const { uri } = await renderRedactedCopy({ sourceUri, size, masks: strokes })
      await files.remove(uri)
    }),
    bench('decode and encode', async () => {
      const { uri } = await pictures.cover(sourceUri, () => [])
      await files.remove(uri)
    }),
    { iterations: 5, time: 0, warmupIterations: 1, warmupTime: 0 },
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('cover') / duration('decode and encode')).toBeLessThan(1.5)
})

test('a new point on a picture with 95 masks, and with none', async ({ bench }) => {
  const frame = { x: 0, y: 0, width: 360, height: 480 }
  function open(masks: readonly PrivacyStroke[]) {
    const editor = createMaskEditor(masks)
    editor.layOut(frame, frame)
    const picture = [MaskLayer, ActiveStroke].map((Layer, key) =>
      createElement(Layer, { key, editor, frame }),
    )
    const loupe = { key: 'loupe', editor, children: picture }
    render([picture, createElement(MaskLoupe, loupe)])
    let steps = 0
    return () => {
      if (steps % 100 === 0) act(() => editor.startStroke({ x: 10, y: 10 }))
      steps += 1
      act(() => editor.continueStroke({ x: 10 + (steps % 100) * 3, y: 200 }, 100))
    }
  }
  const result = await bench.compare(
    bench('95 masks', open(strokes.slice(1))),
    bench('none', open([])),
    { time: 500 },
  )
  cleanup()
  expect(result.get('95 masks').latency.p50 / result.get('none').latency.p50).toBeLessThan(2)
})
