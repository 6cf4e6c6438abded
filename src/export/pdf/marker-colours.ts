import type { PageSize } from '@/platform/printer.types'

/**
 * A small box of a colour of its own stands at the start of each section, and beside its line in the contents;
 * also at the start of each visit, and beside its line in their list.
 */
export type PdfMarkerKind = 'section' | 'toc' | 'visit' | 'visit-line'

export const MOST_MARKERS = 10

export const A4_PORTRAIT: PageSize = { width: 595, height: 842 }
export const A4_LANDSCAPE: PageSize = { width: 842, height: 595 }

function channels(kind: PdfMarkerKind, index: number) {
  if (kind === 'visit') return [3, index >> 8, index & 255]
  if (kind === 'visit-line') return [4, index >> 8, index & 255]
  const number = Math.min(Math.max(index, 1), MOST_MARKERS)
  return kind === 'section' ? [1, 90 + number, 240 - number] : [2, 140 + number, 240 - number]
}

export function pdfMarkerCssColor(kind: PdfMarkerKind, index: number) {
  return `rgb(${channels(kind, index).join(', ')})`
}

const KINDS = [null, 'section', 'toc', 'visit', 'visit-line'] as const

/** Of which marker a colour is, with its channels from 0 to 1, as a PDF has them. */
export function readPdfMarkerColor(colour: readonly number[]) {
  const [red = 0, green = 0, blue = 0] = colour.map((channel) => Math.round(channel * 255))
  const kind = KINDS[red]
  if (!kind) return null
  const index = red > 2 ? green * 256 + blue : 240 - blue
  const isMarker = channels(kind, index).every(
    (channel, place) => channel === [red, green, blue][place],
  )
  return isMarker && index > 0 ? { kind, index } : null
}
