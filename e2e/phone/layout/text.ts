// Measures text as Android does: with its fonts, heights and line breaks.
import { readFileSync } from 'node:fs'
import { basename } from 'node:path'
import { createCanvas, GlobalFonts } from '@napi-rs/canvas'
import type { TestInstance } from 'test-renderer'
import app from '../../../app.config.ts'
import { PIXELS_OF_POINT, phone } from './phone.ts'

export type Props = TestInstance['props']

/** The app's own fonts, and Android's in the weights that the app uses. */
export const fontFiles: readonly string[] = [
  ...app.plugins!.find((plugin) => plugin[0] === 'expo-font')![1]!.android.fonts,
  ...['400Regular', '500Medium', '600SemiBold', '700Bold'].map(
    (weight) => `node_modules/@expo-google-fonts/roboto/${weight}/Roboto_${weight}.ttf`,
  ),
]
export const fontName = (file: string) => basename(file, '.ttf')

/** What a font says of its heights, for a size of 1. */
const heights = new Map(
  fontFiles.map((file) => {
    GlobalFonts.registerFromPath(file, fontName(file))
    const data = readFileSync(file)
    const table = (tag: string) => data.readUInt32BE(data.indexOf(tag, 12, 'latin1') + 8)
    const [head, hhea] = [table('head'), table('hhea')]
    const read = (at: number) => data.readInt16BE(at) / data.readUInt16BE(head + 18)
    const height = {
      top: read(head + 42),
      ascent: read(hhea + 4),
      descent: -read(hhea + 6),
      bottom: -read(head + 38),
    }
    return [fontName(file), height]
  }),
)
// Of the system's Chinese font, which stands in wherever another one lacks a character.
const CHINESE = { ascent: 1.16, descent: 0.288 }
const IDEOGRAPHS = '\\p{Script=Han}\\u3000-\\u30ff\\uff00-\\uffef'
const chinese = new RegExp(`[${IDEOGRAPHS}]`, 'gu')

/** A family that the app brings along turns into the system's with bold or italic type. */
function chooseFont({ fontFamily = '', fontWeight = 400, fontStyle }: Props) {
  const weight = { normal: 400, bold: 700 }[fontWeight as string] ?? Number(fontWeight)
  if (heights.has(fontFamily) && weight < 700 && fontStyle !== 'italic') return fontFamily
  if (fontFamily.endsWith('-medium') || weight === 500) return 'Roboto_500Medium'
  if (weight < 500) return 'Roboto_400Regular'
  return weight === 600 ? 'Roboto_600SemiBold' : 'Roboto_700Bold'
}

const roundUp = (points: number) => Math.ceil(points * PIXELS_OF_POINT - 0.01) / PIXELS_OF_POINT

/** A piece of text in one style. */
export type Run = ReturnType<typeof makeRun>

export function makeRun(text: string, style: Props, props: Props) {
  const { allowFontScaling = true, maxFontSizeMultiplier } = props
  const grows = allowFontScaling ? Math.min(phone.fontScale, maxFontSizeMultiplier || Infinity) : 1
  return {
    text: style.textTransform === 'uppercase' ? text.toUpperCase() : text,
    style,
    font: chooseFont(style) as string,
    size: roundUp((style.fontSize ?? 14) * grows),
    spacing: (style.letterSpacing ?? 0) * grows,
    lineHeight: style.lineHeight ? roundUp(style.lineHeight * grows) : null,
  }
}

const pen = createCanvas(1, 1).getContext('2d')
const widths = new Map<string, number>()
function widthOf(run: Run, text: string) {
  const isTabular = run.style.fontVariant?.includes('tabular-nums')
  const key = [run.font, run.size, run.spacing, isTabular, text].join()
  if (!widths.has(key)) {
    pen.font = `${run.size}px "${run.font}"`
    pen.letterSpacing = `${run.spacing}px`
    pen.fontVariantNumeric = isTabular ? 'tabular-nums' : 'normal'
    // Each ideograph is as wide as high, whatever Chinese font there is.
    const others = text.replace(chinese, '')
    const ideographs = (text.length - others.length) * (run.size + run.spacing)
    widths.set(key, pen.measureText(others).width + ideographs)
  }
  return widths.get(key)!
}

// Between two of these a line may end: single ideographs and words, with the marks that belong to them.
const OPENING = '（「『《【〈“‘(\\[{'
const CLOSING = '，。、；：？！）」』》】〉”’…·%％,.:;!?/)\\]}'
const LETTER = `[^\\s${IDEOGRAPHS}${OPENING}]`
const WORD = `(?:${LETTER}+?(?:[-/](?=\\p{L})|\u200b)|${LETTER}+|[${IDEOGRAPHS}](?:\u2060[${IDEOGRAPHS}])*)`
const UNITS = new RegExp(`[${OPENING}]*${WORD}?[${CLOSING}]*(?:\\n|[^\\S\\n]*)`, 'gu')

/** Where the lines of a text begin and end, and whether a word was longer than one. */
function findLines(text: string, measure: (start: number, end: number) => number, room: number) {
  const lines: [number, number][] = []
  let start = 0
  let filled = 0
  let isWordBroken = false
  function endLine(end: number) {
    lines.push([start, end])
    start = end
    filled = 0
  }
  for (const { 0: unit, index } of text.matchAll(UNITS)) {
    const end = index + unit.length
    const needed = measure(index, index + unit.trimEnd().length)
    if (filled > 0 && filled + needed > room) endLine(index)
    while (needed > room && end - start > 1 && measure(start, end) > room) {
      let last = start + 1
      while (measure(start, last + 1) <= room) last++
      isWordBroken = true
      endLine(last)
    }
    filled += measure(Math.max(index, start), end)
    if (unit.endsWith('\n')) endLine(end)
  }
  if (start < text.length || lines.length === 0 || text.endsWith('\n')) endLine(text.length)
  return { lines, isWordBroken }
}

interface Piece {
  run: Run
  text: string
  width: number
}

/** A text in a given width: its lines, and whether it had to be cut off or broken within a word. */
export function breakText(runs: readonly Run[], width: number, numberOfLines = 0) {
  const whole = runs.map(({ text }) => text).join('')
  function cut(start: number, end: number): Piece[] {
    let at = 0
    return runs.flatMap((run) => {
      const text = run.text.slice(Math.max(0, start - at), Math.max(0, end - at))
      at += run.text.length
      return text ? [{ run, text, width: widthOf(run, text) }] : []
    })
  }
  const widthOfAll = (pieces: Piece[]) => pieces.reduce((sum, piece) => sum + piece.width, 0)
  const measure = (start: number, end: number) => widthOfAll(cut(start, end))
  const room = width + 0.4

  const { lines, isWordBroken } = findLines(whole, measure, room)
  const isCut = numberOfLines > 0 && lines.length > numberOfLines
  let lost = ''
  const shown = lines
    .slice(0, numberOfLines || undefined)
    .map(([start, end], index, { length }) => {
      const isLast = index === length - 1
      let pieces = cut(start, start + whole.slice(start, end).trimEnd().length)
      if (isCut && isLast) {
        const run = runs.at(-1)!
        const mark = { run, text: '…', width: widthOf(run, '…') }
        let to = whole.length
        while (to > start && measure(start, to) + mark.width > room) to--
        pieces = [...cut(start, to), mark]
        lost = whole.slice(to)
      }
      // An empty line is as high as its type.
      const measured = pieces.length > 0 ? pieces : [{ run: runs[0]!, text: '' }]
      const reaches = measured.map(({ run, text }) => reachOf(run, text, index === 0, isLast))
      return {
        pieces,
        width: widthOfAll(pieces),
        above: Math.max(...reaches.map(({ above }) => above)),
        below: Math.max(...reaches.map(({ below }) => below)),
      }
    })
  return {
    lines: shown,
    /** What had to give way to "…". */
    lost,
    isWordBroken: isWordBroken && numberOfLines !== 1,
    width: roundUp(Math.max(...shown.map((line) => line.width))),
    height: shown.reduce((sum, { above, below }) => sum + above + below, 0),
  }
}

/** How far a piece reaches from the line that its letters stand on. */
function reachOf(run: Run, text: string, isFirst: boolean, isLast: boolean) {
  const own = heights.get(run.font)!
  const other = text.search(chinese) >= 0 && !run.font.startsWith('NotoSerifSC') ? CHINESE : own
  const ascent = Math.max(own.ascent, other.ascent) * run.size
  const descent = Math.max(own.descent, other.descent) * run.size
  if (run.lineHeight) {
    const leading = (run.lineHeight - ascent - descent) / 2
    return { above: ascent + leading, below: descent + leading }
  }
  return {
    above: isFirst ? Math.max(ascent, own.top * run.size) : ascent,
    below: isLast ? Math.max(descent, own.bottom * run.size) : descent,
  }
}

/** With `adjustsFontSizeToFit` Android makes type smaller until it fits, down to 4 points: it knows no `minimumFontScale`. */
export function shrinkToFit(runs: readonly Run[], width: number, numberOfLines: number) {
  const largest = Math.max(...runs.map(({ size }) => size))
  for (let size = largest; ; size -= 1 / PIXELS_OF_POINT) {
    const smaller = runs.map((run) => ({ ...run, size: (run.size * size) / largest }))
    if (size <= 4 || !breakText(smaller, width, numberOfLines).lost) return smaller
  }
}
