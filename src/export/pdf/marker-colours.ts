import type { PageSize } from '@/platform/printer.types'

/** A small box of a colour of its own stands at the start of each section, and beside its line in the contents. */
export type PdfMarkerKind = 'section' | 'toc'

export const MOST_MARKERS = 10

export const A4_PORTRAIT: PageSize = { width: 595, height: 842 }
export const A4_LANDSCAPE: PageSize = { width: 842, height: 595 }

function channels(kind: PdfMarkerKind, index: number) {
  const number = Math.min(Math.max(index, 1), MOST_MARKERS)
  return kind === 'section' ? [1, 90 + number, 240 - number] : [2, 140 + number, 240 - number]
}

export function pdfMarkerCssColor(kind: PdfMarkerKind, index: number) {
  return `rgb(${channels(kind, index).join(', ')})`
}

/** The same from 0 to 1, as a PDF has it. */
export function pdfMarkerColor(kind: PdfMarkerKind, index: number) {
  return channels(kind, index).map((channel) => channel / 255) as [number, number, number]
}
