/** What cameras write beside a picture: the time and the place, the device, and often a second, smaller picture. */
interface CameraNotes {
  /** UTC, ISO 8601. */
  takenAt: string | null
  /** How the picture must be turned to stand upright, from 1 (not at all) to 8. */
  orientation: number
}

/** Their name, and the order of their bytes. Other files also name them in their list of contents. */
const NOTES_START = /^Exif\0\0(II\*\0|MM\0\*)/
const NAME_LENGTH = 6

/** When a picture of any kind was taken, as its notes tell. */
export function readTimeTaken(bytes: Uint8Array): string | null {
  for (let at = bytes.indexOf(0x45); at >= 0; at = bytes.indexOf(0x45, at + 1)) {
    // The engine of phones makes a text slowly, and a photo without notes holds thousands of an "E".
    if (bytes[at + 1] === 0x78 && NOTES_START.test(textAt(bytes, at, 10)))
      return readCameraNotes(bytes.subarray(at + NAME_LENGTH)).takenAt
  }
  return null
}

/** The notes are directories of entries with 12 bytes: a number, its kind, a count, and the value or its place. */
function readCameraNotes(bytes: Uint8Array): CameraNotes {
  const notes: CameraNotes = { takenAt: null, orientation: 1 }
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const isLittleEndian = bytes[0] === 0x49
  const read = (at: number) => view.getUint32(at, isLittleEndian)
  const readShort = (at: number) => view.getUint16(at, isLittleEndian)
  function find(directory: number, number: number): number | null {
    for (let left = readShort(directory), at = directory + 2; left > 0; left--, at += 12)
      if (readShort(at) === number) return at + 8
    return null
  }
  try {
    const first = read(4)
    const orientation = find(first, 0x0112)
    if (orientation) notes.orientation = readShort(orientation)
    const inner = find(first, 0x8769)
    const time = inner && find(read(inner), 0x9003)
    if (time) notes.takenAt = readCameraTime(textAt(bytes, read(time), 19))
  } catch {
    // They end too early: what has been read so far counts.
  }
  return notes
}

/** Cameras write the time of where they are, and not where that is. */
function readCameraTime(text: string): string | null {
  const [, date, time] = /^(\d{4}:\d\d:\d\d) (\d\d:\d\d:\d\d)$/.exec(text) ?? []
  const taken = new Date(`${date?.replaceAll(':', '-')}T${time}`)
  return Number.isNaN(taken.getTime()) ? null : taken.toISOString()
}

/**
 * The same JPEG or PNG, pixel for pixel, with nothing but what it takes to draw it. Null for any other file,
 * and for one that ends too early.
 */
export function withoutNotes(bytes: Uint8Array): Uint8Array | null {
  const starts = (...first: number[]) => first.every((byte, index) => bytes[index] === byte)
  if (starts(0xff, 0xd8)) return readJpeg(bytes)
  if (starts(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a)) return readPng(bytes)
  return null
}

export const isPng = (bytes: Uint8Array) => bytes[0] === 0x89

const textAt = (bytes: Uint8Array, start: number, length: number) =>
  String.fromCharCode(...bytes.subarray(start, start + length))

function readJpeg(bytes: Uint8Array): Uint8Array | null {
  const pieces = [bytes.subarray(0, 2)]
  for (let at = 2; bytes[at] === 0xff;) {
    const marker = bytes[at + 1]!
    if (marker === 0xff) {
      at += 1
      continue
    }
    // Further pictures may follow, or a film, each with notes of its own.
    if (marker === 0xd9) return join([...pieces, bytes.subarray(at, at + 2)])
    let next = at + 2 + bytes[at + 2]! * 256 + bytes[at + 3]!
    if (marker === 0xda) next = findEndOfScan(bytes, next)
    const name = textAt(bytes, at + 4, 11)
    if (drawsJpeg(marker, name)) pieces.push(bytes.subarray(at, next))
    if (marker === 0xe1 && NOTES_START.test(name)) {
      const { orientation } = readCameraNotes(bytes.subarray(at + 4 + NAME_LENGTH, next))
      if (orientation > 1 && orientation <= 8) pieces.push(orientationNote(orientation))
    }
    at = next
  }
  return null
}

/** Of what programs add, only the colours matter. */
function drawsJpeg(marker: number, name: string): boolean {
  if (marker === 0xe0) return name.startsWith('JFIF\0')
  if (marker === 0xe2) return name.startsWith('ICC_PROFILE')
  if (marker === 0xee) return name.startsWith('Adobe')
  return (marker < 0xe0 || marker > 0xef) && marker !== 0xfe
}

/** Within the pixels, 0xff is followed by 0 or by the number of a restart. */
function findEndOfScan(bytes: Uint8Array, start: number): number {
  let at = bytes.indexOf(0xff, start)
  while (at >= 0) {
    const next = bytes[at + 1]!
    if (next !== 0 && !(next >= 0xd0 && next <= 0xd7)) return at
    at = bytes.indexOf(0xff, at + 2)
  }
  return bytes.length
}

/** A note with one entry: without it a photo lies on its side. */
function orientationNote(orientation: number): Uint8Array {
  const entry = [0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0]
  const directory = [0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1, ...entry, 0, 0, 0, 0]
  const content = [0x45, 0x78, 0x69, 0x66, 0, 0, ...directory]
  return Uint8Array.from([0xff, 0xe1, 0, content.length + 2, ...content])
}

const PNG_COLOURS = ['tRNS', 'gAMA', 'cHRM', 'sRGB', 'iCCP', 'cICP']

function readPng(bytes: Uint8Array): Uint8Array | null {
  const pieces = [bytes.subarray(0, 8)]
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  for (let at = 8; at + 12 <= bytes.length;) {
    const next = at + 12 + view.getUint32(at)
    const name = textAt(bytes, at + 4, 4)
    // What a picture can't be drawn without begins with a capital.
    if (/^[A-Z]/.test(name) || PNG_COLOURS.includes(name)) pieces.push(bytes.subarray(at, next))
    if (name === 'IEND') return join(pieces)
    at = next
  }
  return null
}

function join(pieces: Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0))
  let at = 0
  for (const piece of pieces) {
    whole.set(piece, at)
    at += piece.length
  }
  return whole
}
