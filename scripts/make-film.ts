// Draws the loop that plays while a report is being read: npm run film
import { writeFileSync } from 'node:fs'
import type * as Mediabunny from 'mediabunny'
import { lowerWing, upperWing } from '../src/ui/brand-shapes.ts'
import { C } from '../src/ui/colours.ts'
import { openBrowser } from './browser.ts'

const film = { size: 448, seconds: 5, framesPerSecond: 30, lowerWing, upperWing, C }

/** Runs in the browser. A butterfly flies down a report, whose lines turn green behind it. */
async function record({ size, seconds, framesPerSecond, lowerWing, upperWing, C }: typeof film) {
  const { BufferTarget, CanvasSource, Output, WebMOutputFormat } = (
    globalThis as unknown as { Mediabunny: typeof Mediabunny }
  ).Mediabunny
  const canvas = new OffscreenCanvas(size, size)
  const pen = canvas.getContext('2d')!

  const sheet = { width: 184, height: 236, lines: 6, firstLine: 62, lineHeight: 28 }
  /** The share of the loop in which the butterfly reads; in the rest the next sheet comes. */
  const reading = 0.8
  const smooth = (share: number) => {
    const within = Math.min(1, Math.max(0, share))
    return within * within * (3 - 2 * within)
  }
  const bar = (x: number, y: number, width: number, height: number, colour: string) => {
    pen.fillStyle = colour
    pen.beginPath()
    pen.roundRect(x, y, width, height, height / 2)
    pen.fill()
  }

  /** `read` counts the lines that the butterfly has passed, with the part of the one it is at. */
  function drawSheet(read: number, offset: number, opacity: number) {
    pen.save()
    pen.globalAlpha = opacity
    pen.translate((size - sheet.width) / 2, (size - sheet.height) / 2 + offset)
    pen.shadowColor = 'rgba(34,49,43,0.14)'
    pen.shadowBlur = 26
    pen.shadowOffsetY = 10
    pen.fillStyle = C.paper
    pen.beginPath()
    pen.roundRect(0, 0, sheet.width, sheet.height, 16)
    pen.fill()
    pen.shadowColor = 'transparent'
    bar(18, 20, 84, 9, C.sageMid)
    bar(18, 37, 52, 6, C.inkGhost)
    for (let line = 0; line < sheet.lines; line++) {
      const y = sheet.firstLine + line * sheet.lineHeight
      const done = smooth(read - line)
      const nameWidth = [58, 44, 66, 50, 38, 60][line]!
      bar(18, y, nameWidth, 8, C.inkGhost)
      bar(106, y, 26, 8, C.inkGhost)
      pen.globalAlpha = opacity * done
      bar(10, y - 8, sheet.width - 20, 24, C.sageSoft)
      bar(18, y, nameWidth, 8, C.sageMid)
      bar(106, y, 26, 8, C.sage)
      pen.strokeStyle = C.sage
      pen.lineWidth = 3
      pen.lineCap = pen.lineJoin = 'round'
      pen.beginPath()
      pen.moveTo(150, y + 4)
      pen.lineTo(154, y + 8)
      pen.lineTo(162, y)
      pen.stroke()
      pen.globalAlpha = opacity
    }
    pen.restore()
  }

  function drawButterfly(x: number, y: number, tilt: number, spread: number) {
    const width = 76
    pen.save()
    pen.translate(x, y)
    pen.rotate(tilt)
    pen.shadowColor = 'rgba(34,49,43,0.22)'
    pen.shadowBlur = 12
    pen.shadowOffsetY = 8
    for (const side of [1, -1]) {
      pen.save()
      pen.scale((side * spread * width) / 100, width / 100)
      pen.translate(-50, -48)
      pen.fillStyle = C.sage
      pen.fill(new Path2D(upperWing))
      pen.fillStyle = C.sageDeep
      pen.fill(new Path2D(lowerWing))
      pen.restore()
    }
    pen.restore()
  }

  function drawFrame(share: number) {
    pen.fillStyle = C.sageSoft
    pen.fillRect(0, 0, size, size)

    const progress = share / reading
    const change = (share - reading) / (1 - reading)
    const gone = smooth(change / 0.6)
    const come = smooth((change - 0.4) / 0.6)
    if (come > 0) drawSheet(0, 70 * (1 - come), come)
    if (gone < 1) drawSheet(progress * (sheet.lines + 0.6), -70 * gone, 1 - gone)

    const top = (size - sheet.height) / 2 + sheet.firstLine
    const way = smooth(progress) - smooth(change)
    const turn = share * Math.PI * 2
    drawButterfly(
      size / 2 + 62 * Math.sin(3 * turn),
      top - 20 + way * sheet.lineHeight * sheet.lines,
      0.28 * Math.cos(3 * turn),
      0.72 + 0.28 * Math.cos(12 * turn),
    )
  }

  const output = new Output({ format: new WebMOutputFormat(), target: new BufferTarget() })
  const frames = new CanvasSource(canvas, { codec: 'vp9', bitrate: 700_000 })
  output.addVideoTrack(frames, { frameRate: framesPerSecond })
  await output.start()
  const count = seconds * framesPerSecond
  for (let frame = 0; frame < count; frame++) {
    drawFrame(frame / count)
    await frames.add(frame / framesPerSecond, 1 / framesPerSecond)
  }
  await output.finalize()
  return Array.from(new Uint8Array(output.target.buffer!))
}

const browser = await openBrowser()
const page = await browser.newPage()
// Browsers encode films for secure pages only, which an empty page isn't.
await page.route('**/*', (route) => route.fulfill({ contentType: 'text/html', body: '' }))
await page.goto('http://localhost/')
await page.addScriptTag({ path: 'node_modules/mediabunny/dist/bundles/mediabunny.min.cjs' })
const bytes = await page.evaluate(record, film)
await browser.close()
const file = new URL('../assets/films/recog-loop-silent.webm', import.meta.url)
writeFileSync(file, Uint8Array.from(bytes))
console.log(`recog-loop-silent.webm, ${Math.round(bytes.length / 1024)} kB`)
