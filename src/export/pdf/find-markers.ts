import {
  decodePDFRawStream,
  PDFArray,
  type PDFDocument,
  type PDFPage,
  PDFRawStream,
} from '@pdfme/pdf-lib'
import { type PdfMarkerKind, readPdfMarkerColor } from '@/export/pdf/marker-colours'
import { workInSlices } from '@/store/work-in-slices'

/** Where a marker lies, in points from the lower left corner of its page. */
export interface PdfMarkerPosition {
  page: PDFPage
  x: number
  y: number
  width: number
  height: number
}

/** Those of each kind by their number. */
export type PdfMarkers = Record<PdfMarkerKind, Map<number, PdfMarkerPosition>>

/**
 * Finds where the sections and visits of a printed document begin, and their lines in the lists: the printer
 * tells neither.
 */
export async function findPdfMarkers(document: PDFDocument): Promise<PdfMarkers> {
  const markers: PdfMarkers = {
    section: new Map(),
    toc: new Map(),
    visit: new Map(),
    'visit-line': new Map(),
  }
  const findNew = (colour: readonly number[]) => {
    const marker = readPdfMarkerColor(colour)
    return marker && !markers[marker.kind].has(marker.index) ? marker : null
  }
  await workInSlices(document.getPages(), (page) => {
    const content = readContent(page)
    // Most pages have no marker, and following all that is drawn on them takes long.
    if (!readColours(content).some(findNew)) return
    for (const { colour, box } of readFills(toText(content))) {
      const marker = findNew(colour)
      // Of a start its page is enough; a line needs its place.
      if (!marker || (isLine[marker.kind] && !box)) continue
      const position = { page, ...(box ?? { x: 0, y: 0, width: 0, height: 0 }) }
      markers[marker.kind].set(marker.index, position)
    }
  })
  return markers
}

const isLine: Record<PdfMarkerKind, boolean> = {
  section: false,
  toc: true,
  visit: false,
  'visit-line': true,
}

function readContent(page: PDFPage): Uint8Array {
  const contents = page.node.Contents()
  const streams =
    contents instanceof PDFArray
      ? contents.asArray().map((entry) => page.doc.context.lookup(entry))
      : [contents]
  const parts = streams.flatMap((stream) =>
    stream instanceof PDFRawStream ? [decodePDFRawStream(stream).decode()] : [],
  )
  const content = new Uint8Array(parts.reduce((length, part) => length + part.length + 1, 0))
  let end = 0
  for (const part of parts) {
    content.set(part, end)
    // The zero between two parts counts as a blank.
    end += part.length + 1
  }
  return content
}

/** As many characters as one call takes arguments. */
const pieceLength = 16_384

function toText(bytes: Uint8Array) {
  let text = ''
  for (let start = 0; start < bytes.length; start += pieceLength)
    text += String.fromCharCode(...bytes.subarray(start, start + pieceLength))
  return text
}

const colourSetting = /(\S+)\s+(\S+)\s+(\S+)\s+$/

/** The colours that areas are filled with: three numbers before "rg" or "sc". */
function readColours(content: Uint8Array): number[][] {
  return ['rg', 'sc'].flatMap((operator) => {
    const [first, second] = [operator.charCodeAt(0), operator.charCodeAt(1)]
    const colours: number[][] = []
    for (let at = content.indexOf(first); at >= 0; at = content.indexOf(first, at + 1)) {
      if (content[at + 1] !== second) continue
      const numbers = colourSetting.exec(toText(content.subarray(Math.max(0, at - 80), at)))
      if (numbers) colours.push(numbers.slice(1).map(Number))
    }
    return colours
  })
}

interface Fill {
  colour: number[]
  /** The first rectangle that was filled with it. */
  box?: Omit<PdfMarkerPosition, 'page'>
}

type Matrix = readonly [number, number, number, number, number, number]

/** Follows the drawing of a page: each colour that areas are filled with, and where the first one lies. */
function readFills(text: string): Fill[] {
  const fills: Fill[] = []
  const saved: { matrix: Matrix; fill?: Fill }[] = []
  let matrix: Matrix = [1, 0, 0, 1, 0, 0]
  let fill: Fill | undefined
  let rectangle: number[] | undefined
  let operands: number[] = []
  for (const word of text.split(/[\s\0]+/)) {
    const number = Number(word)
    if (word !== '' && !Number.isNaN(number)) {
      operands.push(number)
      continue
    }
    if (word === 'q') saved.push({ matrix, fill })
    else if (word === 'Q') ({ matrix, fill } = saved.pop() ?? { matrix, fill })
    else if (word === 'cm') matrix = multiply(operands.slice(-6) as unknown as Matrix, matrix)
    else if (word === 'rg' || word === 'sc') fills.push((fill = { colour: operands.slice(-3) }))
    else if (word === 're') rectangle = operands.slice(-4)
    else {
      if ((word === 'f' || word === 'f*') && rectangle && fill)
        fill.box ??= place(rectangle, matrix)
      rectangle = undefined
    }
    operands = []
  }
  return fills
}

function multiply([a, b, c, d, e, f]: Matrix, [a2, b2, c2, d2, e2, f2]: Matrix): Matrix {
  return [
    a * a2 + b * c2,
    a * b2 + b * d2,
    c * a2 + d * c2,
    c * b2 + d * d2,
    e * a2 + f * c2 + e2,
    e * b2 + f * d2 + f2,
  ]
}

/** Pages are scaled and turned over, never tilted. */
function place([x = 0, y = 0, width = 0, height = 0]: number[], [a, , , d, e, f]: Matrix) {
  return {
    x: Math.min(a * x, a * (x + width)) + e,
    y: Math.min(d * y, d * (y + height)) + f,
    width: Math.abs(a * width),
    height: Math.abs(d * height),
  }
}
