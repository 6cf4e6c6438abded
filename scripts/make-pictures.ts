// Draws the pictures in assets/images: node scripts/make-pictures.ts
import { writeFileSync } from 'node:fs'
import { crc32, deflateSync } from 'node:zlib'
import { lowerWing, upperWing } from '../src/ui/brand-shapes.ts'
import { C } from '../src/ui/colours.ts'

type Point = readonly [x: number, y: number]
type Colour = readonly [red: number, green: number, blue: number]

const clamp = (value: number) => Math.min(1, Math.max(0, value))
/** Light that is 1 in the middle of a picture and fades softly to 0 at its edge. */
const glow = (size: number, width: number) => (x: number, y: number) => {
  const away = Math.hypot(x / size - 0.5, y / size - 0.5) * 2
  return Math.exp(-((away / width) ** 2)) * (1 - clamp(away) ** 4)
}

function colour(hex: string): Colour {
  const value = Number.parseInt(hex.slice(1), 16)
  return [value >> 16, (value >> 8) & 255, value & 255]
}

/** A square picture, transparent at first. Colours are 0 to 255, opacity 0 to 1. */
class Picture {
  readonly size: number
  readonly #pixels: Float32Array

  constructor(size: number) {
    this.size = size
    this.#pixels = new Float32Array(size * size * 4)
  }

  /** Lays a colour over what is there, as opaque as `opacityAt` says for the middle of each pixel. */
  paint([red, green, blue]: Colour, opacityAt: (x: number, y: number) => number) {
    for (let y = 0; y < this.size; y++) {
      for (let x = 0; x < this.size; x++) {
        const opacity = clamp(opacityAt(x + 0.5, y + 0.5))
        if (opacity === 0) continue
        const at = (y * this.size + x) * 4
        const under = this.#pixels[at + 3]! * (1 - opacity)
        const together = opacity + under
        for (const [channel, value] of [red, green, blue].entries()) {
          const before = this.#pixels[at + channel]!
          this.#pixels[at + channel] = (value * opacity + before * under) / together
        }
        this.#pixels[at + 3] = together
      }
    }
  }

  /** Fills an outline given in pixels. */
  fill(inColour: Colour, outline: readonly Point[]) {
    const covered = coverage(outline, this.size)
    this.paint(inColour, (x, y) => covered[Math.floor(y) * this.size + Math.floor(x)]!)
  }

  save(name: string) {
    const rows = Buffer.alloc(this.size * (this.size * 4 + 1))
    for (let y = 0; y < this.size; y++) {
      for (let x = 0; x < this.size; x++) {
        const from = (y * this.size + x) * 4
        const to = y * (this.size * 4 + 1) + 1 + x * 4
        for (let channel = 0; channel < 3; channel++) {
          rows[to + channel] = Math.round(this.#pixels[from + channel]!)
        }
        // Without a little grain, a faint glow would show its steps as rings.
        const opacity = this.#pixels[from + 3]! * 255
        const grain = Math.min(4, opacity, 255 - opacity)
        rows[to + 3] = Math.round(opacity + (noise(x, y) - 0.5) * grain)
      }
    }
    const header = Buffer.alloc(13)
    header.writeUInt32BE(this.size, 0)
    header.writeUInt32BE(this.size, 4)
    header.set([8, 6], 8)
    const file = new URL(`../assets/images/${name}.png`, import.meta.url)
    const signature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])
    const body = deflateSync(rows, { level: 9 })
    writeFileSync(
      file,
      Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', body), chunk('IEND')]),
    )
    console.log(`${name}.png ${this.size} × ${this.size}, ${Math.round(body.length / 1024)} kB`)
  }
}

function chunk(type: string, data: Buffer = Buffer.alloc(0)) {
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const named = Buffer.concat([Buffer.from(type), data])
  const check = Buffer.alloc(4)
  check.writeUInt32BE(crc32(named))
  return Buffer.concat([length, named, check])
}

/** Numbers from 0 to 1 in so even a mixture that the eye sees no pattern. */
const noise = (x: number, y: number) => (52.9829189 * ((0.06711056 * x + 0.00583715 * y) % 1)) % 1

/** How much of each pixel lies inside the outline. */
function coverage(outline: readonly Point[], size: number) {
  const rowsPerPixel = 8
  const covered = new Float32Array(size * size)
  for (let row = 0; row < size * rowsPerPixel; row++) {
    const y = (row + 0.5) / rowsPerPixel
    const crossings: number[] = []
    for (const [index, [x1, y1]] of outline.entries()) {
      const [x2, y2] = outline[(index + 1) % outline.length]!
      if (y1 <= y !== y2 <= y) crossings.push(x1 + ((y - y1) / (y2 - y1)) * (x2 - x1))
    }
    crossings.sort((a, b) => a - b)
    for (let pair = 0; pair + 1 < crossings.length; pair += 2) {
      const from = Math.max(0, crossings[pair]!)
      const to = Math.min(size, crossings[pair + 1]!)
      for (let x = Math.floor(from); x < to; x++) {
        const inside = Math.min(x + 1, to) - Math.max(x, from)
        covered[Math.floor(y) * size + x]! += inside / rowsPerPixel
      }
    }
  }
  return covered
}

/** The corners of a path made of one `M` and curves `C`, close enough together to look round. */
function outlineOf(path: string): Point[] {
  const numbers = path.match(/-?[\d.]+/g)!.map(Number)
  const points: Point[] = []
  for (let at = 0; at + 7 < numbers.length; at += 6) {
    const [x0, y0, x1, y1, x2, y2, x3, y3] = numbers.slice(at, at + 8) as number[] & { length: 8 }
    for (let step = 0; step < 64; step++) {
      const t = step / 64
      const [a, b, c, d] = [(1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t * t * (1 - t), t ** 3]
      points.push([a * x0! + b * x1! + c * x2! + d * x3!, a * y0! + b * y1! + c * y2! + d * y3!])
    }
  }
  return points
}

/**
 * The butterfly, its field `width` pixels wide. The wings reach from 5 to 89 of the field's 100 in
 * height, so `middle` is what stands at half the height of the picture.
 */
function drawButterfly(
  picture: Picture,
  width: number,
  { middle = 47, colours = [C.sage, C.sageDeep] }: { middle?: number; colours?: string[] } = {},
) {
  const place = ([x, y]: Point): Point => [
    picture.size / 2 + ((x - 50) / 100) * width,
    picture.size / 2 + ((y - middle) / 100) * width,
  ]
  for (const [index, wing] of [upperWing, lowerWing].entries()) {
    const inColour = colours[index]!
    const right = outlineOf(wing)
    const left = right.map(([x, y]): Point => [100 - x, y])
    picture.fill(colour(inColour), right.map(place))
    picture.fill(colour(inColour), left.map(place))
  }
}

/** Light behind the butterfly: white in the middle, a breath of green around it. */
function glowHalo() {
  const picture = new Picture(360)
  const green = glow(picture.size, 0.66)
  const white = glow(picture.size, 0.5)
  picture.paint(colour(C.sageMid), (x, y) => 0.36 * green(x, y))
  picture.paint(colour(C.paper), (x, y) => 0.8 * white(x, y))
  picture.save('glow-halo')
}

/** A spot of paint with an uneven edge. It is white, for the screen gives it its colour. */
function stickerBlob() {
  const picture = new Picture(276)
  const middle = picture.size / 2
  const outline = Array.from({ length: 360 }, (_, degree): Point => {
    const angle = (degree / 180) * Math.PI
    const radius =
      middle * (0.94 + 0.03 * Math.sin(2 * angle + 0.6) + 0.025 * Math.sin(3 * angle + 2.1))
    return [middle + radius * Math.cos(angle), middle + radius * Math.sin(angle)]
  })
  picture.fill(colour(C.paper), outline)
  picture.save('sticker-blob')
}

function appIcon() {
  const picture = new Picture(1024)
  const green = glow(picture.size, 0.7)
  picture.paint(colour(C.cream), () => 1)
  picture.paint(colour(C.sageMid), (x, y) => 0.35 * green(x, y))
  drawButterfly(picture, 720)
  picture.save('icon')
}

/** Phones cut this one to a shape of their own: only the middle two thirds are sure to show. */
function adaptiveIcon() {
  const picture = new Picture(1024)
  drawButterfly(picture, 540)
  picture.save('adaptive-icon')
}

/** Stands exactly where the app's own mark takes over a moment later. */
function splash() {
  const picture = new Picture(1024)
  drawButterfly(picture, picture.size, { middle: 50 })
  picture.save('splash')
}

function favicon() {
  const picture = new Picture(96)
  const corner = 22
  const edge = (at: number) => Math.max(0, Math.abs(at - 48) - (48 - corner))
  picture.paint(colour(C.cream), (x, y) => corner + 0.5 - Math.hypot(edge(x), edge(y)))
  drawButterfly(picture, 88)
  picture.save('favicon')
}

/** Android takes only the outline of this one, and gives it a colour. */
function notification() {
  const picture = new Picture(96)
  drawButterfly(picture, 92, { colours: [C.paper, C.paper] })
  picture.save('notification')
}

glowHalo()
stickerBlob()
appIcon()
adaptiveIcon()
splash()
favicon()
notification()
