/*
 * Draws two kinds of picture in memory and returns each as the bytes of a PNG, with no image
 * library. Both drawing functions fill an array with one palette index from 0 to 3 per pixel, and
 * encodePng packs it and wraps it in chunks with their checksums. Randomness comes only from the
 * seed, so the order of the draws is part of the picture.
 */
import { type Random, seededRandom } from '@/dev-seed/ten-years/seeded-random'

/**
 * Has to be a multiple of 4, as four pixels share a byte and a row takes 360 / 4 of them.
 */
const WIDTH = 360
/**
 * At 91 bytes a row, 512 rows make 46,592 bytes. More than 720 rows would no longer fit the single
 * block of storeUncompressed.
 */
const HEIGHT = 512
/** Paper, print, faint lines, the red of a stamp. */
const PAPER_COLORS = [0xfbfaf6, 0x3c4650, 0xd5d9dc, 0xc8453b]
/** Skin, and where it is the redder. */
const SKIN_COLORS = [0xeac6ac, 0xe3b096, 0xd98f7c, 0xc9705f]

/** A PNG that looks like a form from afar: a heading, a table of lines, a stamp. */
export function drawPaper(seed: string): Uint8Array {
  const random = seededRandom(seed)
  const pixels = new Uint8Array(WIDTH * HEIGHT)
  // Doesn't clip: a rectangle that passes the right edge goes on at the left of the next row.
  const fill = (color: number, left: number, top: number, width: number, height: number) => {
    for (let y = top; y < top + height; y++) {
      pixels.fill(color, y * WIDTH + left, y * WIDTH + left + width)
    }
  }
  fill(1, 110, 26, 140, 9)
  fill(1, 135, 44, 90, 6)
  fill(2, 24, 64, WIDTH - 48, 2)
  for (let line = 0; line < 22; line++) printRow(78 + line * 16)
  fill(2, 24, 436, WIDTH - 48, 2)
  // Drawn last, so that the ring covers the line at 436 where they cross.
  stamp(262, 448)
  return encodePng(pixels, PAPER_COLORS)

  function printRow(top: number) {
    fill(1, 28, top, 40 + wordWidth(60, random), 5)
    fill(1, 168, top, 14 + wordWidth(18, random), 5)
    fill(1, 224, top, 12 + wordWidth(20, random), 4)
    fill(2, 276, top, 24 + wordWidth(30, random), 4)
  }

  function stamp(centerX: number, centerY: number) {
    for (let y = -34; y <= 34; y++) {
      for (let x = -34; x <= 34; x++) {
        const distance = Math.hypot(x, y)
        const isRing = distance > 30 && distance < 33.5
        // Leaving out each sixth column splits the bar into six blocks of five pixels, like
        // letters.
        const isPrint = Math.abs(y) < 3 && Math.abs(x) < 18 && x % 6 !== 0
        if (isRing || isPrint) pixels[(centerY + y) * WIDTH + centerX + x] = 3
      }
    }
  }
}

/** A PNG that looks like a patch of sore skin from afar. */
export function drawSkin(seed: string): Uint8Array {
  const random = seededRandom(seed)
  const pixels = new Uint8Array(WIDTH * HEIGHT)
  for (let spot = 0; spot < 45; spot++) {
    const radius = 8 + Math.floor(random.fraction() * 22)
    const centerX = WIDTH / 2 + Math.round(random.around(45))
    const centerY = HEIGHT / 2 + Math.round(random.around(65))
    for (let y = -radius; y <= radius; y++) {
      // Half the width of the circle at this height: radius 10 and y 6 give 8, thus 17 pixels.
      const half = Math.floor(Math.sqrt(radius * radius - y * y))
      const start = (centerY + y) * WIDTH + centerX - half
      // Overlapping spots get redder step by step. The cap matters beyond colour: a 4 wouldn't fit
      // two bits and would spill into the neighbouring pixel.
      for (let at = start; at <= start + 2 * half; at++) pixels[at] = Math.min(3, pixels[at]! + 1)
    }
  }
  return encodePng(pixels, SKIN_COLORS)
}

const wordWidth = (most: number, random: Random) => Math.floor(random.fraction() * most)

const PNG_SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]

/** Four colours, two bits each, uncompressed. */
function encodePng(pixels: Uint8Array, palette: readonly number[]) {
  // The extra byte at the head of a row names its filter; it stays 0, for none.
  const rowLength = 1 + WIDTH / 4
  const rows = new Uint8Array(rowLength * HEIGHT)
  for (let y = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++) {
      const place = y * rowLength + 1 + (x >> 2)
      // The leftmost pixel ends in the highest bits: 1, 2, 0, 3 become 01100011.
      rows[place] = (rows[place]! << 2) | pixels[y * WIDTH + x]!
    }
  }
  const colors = palette.flatMap((color) => [color >> 16, (color >> 8) & 255, color & 255])
  return join([
    PNG_SIGNATURE,
    chunk('IHDR', [...bigEndian(WIDTH), ...bigEndian(HEIGHT), 2, 3, 0, 0, 0]),
    chunk('PLTE', colors),
    chunk('IDAT', storeUncompressed(rows)),
    chunk('IEND', []),
  ])
}

type Bytes = ArrayLike<number>

function join(parts: readonly Bytes[]) {
  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0))
  let at = 0
  for (const part of parts) {
    joined.set(part, at)
    at += part.length
  }
  return joined
}

const bigEndian = (number: number) => [24, 16, 8, 0].map((shift) => (number >>> shift) & 255)

/**
 * The length counts the content alone, but the checksum covers the type as well.
 */
function chunk(type: string, content: Bytes) {
  const body = join([[...type].map((letter) => letter.charCodeAt(0)), content])
  return join([bigEndian(content.length), body, bigEndian(crc32(body))])
}

/** In the form of zlib: one block of at most 65,535 bytes, as they are. */
function storeUncompressed(bytes: Uint8Array) {
  const length = [bytes.length & 255, bytes.length >> 8]
  let [low, high] = [1, 0]
  for (const byte of bytes) {
    low = (low + byte) % 65_521
    high = (high + low) % 65_521
  }
  const check = bigEndian(high * 65_536 + low)
  // A stored block gives its length twice, low byte first and then inverted: 46,592 is 0, 182 and
  // then 255, 73. The checksum at the end is big-endian.
  return join([[0x78, 1, 1, ...length, ...length.map((byte) => 255 - byte)], bytes, check])
}

const CRC_OF_BYTE = Array.from({ length: 256 }, (_, byte) => {
  let crc = byte
  for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0)
  return crc
})

function crc32(bytes: Uint8Array) {
  let crc = -1
  for (const byte of bytes) crc = (crc >>> 8) ^ CRC_OF_BYTE[(crc ^ byte) & 255]!
  // The shift by 0 turns the signed result of ~ into the unsigned number.
  return ~crc >>> 0
}
