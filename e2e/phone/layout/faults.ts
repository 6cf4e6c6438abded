// Says in words what a person would stumble over on a screen.
import type { Box } from './boxes.ts'
import { phone } from './phone.ts'

interface Place {
  left: number
  top: number
  right: number
  bottom: number
}

/** What surrounds a box. */
interface Around {
  /** Where the corner of the parent lies. */
  x: number
  y: number
  /** All that scrolling can bring into sight. */
  reach: Place
  /** The list or page that it scrolls with. */
  scroller: Box | null
  /** Something around it takes presses for it. */
  isHeld: boolean
}

interface SeenText {
  box: Box
  place: Place
  scroller: Box | null
}

export function findFaults(layers: readonly Box[][]) {
  const faults: string[] = []
  let texts: SeenText[] = []

  function look(box: Box, around: Around) {
    const { style, text, props } = box
    if (style.display === 'none' || style.opacity < 0.02) return
    const { x: movedX, y: movedY } = readMove(box)
    const x = around.x + box.left + movedX
    const y = around.y + box.top + movedY
    const place = { left: x, top: y, right: x + box.width, bottom: y + box.height }
    // What is folded away or waits beside the screen is meant to; what a page ends with below it isn't.
    const isBelow = around.reach.bottom === phone.height && y >= phone.height
    const isShown = isBelow || areaOf(meet(place, around.reach)) > 0
    if (isOpaque(box)) texts = texts.filter((text) => !covers(place, text.place))
    if (text && isShown) {
      const seen = { box, place: placeOfLetters(box, x, y), scroller: around.scroller }
      const over = texts.filter((other) => liesOver(seen, other))
      faults.push(
        ...readText(box),
        ...over.map((other) => `${nameOf(box)} lies over ${nameOf(other.box)}`),
        ...(box.type === 'Text' ? findHidden(box, seen.place, around.reach) : []),
      )
      texts.push(seen)
    } else if (isShown && props.onClick) {
      faults.push(...findHidden(box, place, around.reach))
      if (box.height > phone.height) faults.push(`${nameOf(box)} is higher than the screen`)
    }
    faults.push(...readGrid(box), ...findUnsaid(box))
    const takesPresses = box.type === 'TextInput' || (props.onClick && box.type !== 'Text')
    if (isShown && takesPresses && !around.isHeld) faults.push(...findNarrow(box, y, around.reach))

    const { scroller, reach } = around
    const isHeld = around.isHeld || takesPresses
    const within = { x, y, scroller, reach, isHeld }
    if (style.overflow === 'hidden') within.reach = meet(reach, place)
    if (box.scrolled) {
      within.scroller = box
      const sides = props.horizontal
        ? { left: -Infinity, right: Infinity }
        : { top: -Infinity, bottom: Infinity }
      within.reach = { ...meet(reach, place), ...sides }
    }
    for (const child of box.children) look(child, within)
  }

  // While a dialog is open, it alone can be used.
  const reach = { left: 0, top: 0, right: phone.width, bottom: phone.height }
  for (const box of layers.at(-1)!) look(box, { x: 0, y: 0, reach, scroller: null, isHeld: false })
  return faults
}

const meet = (one: Place, other: Place): Place => ({
  left: Math.max(one.left, other.left),
  top: Math.max(one.top, other.top),
  right: Math.min(one.right, other.right),
  bottom: Math.min(one.bottom, other.bottom),
})
const areaOf = ({ left, top, right, bottom }: Place) =>
  Math.max(0, right - left) * Math.max(0, bottom - top)

const isOpaque = ({ style }: Box) =>
  (style.opacity ?? 1) > 0.9 && /^(#|rgb\()/.test(style.backgroundColor ?? '')
const covers = (place: Place, text: Place) => areaOf(meet(text, place)) > 0.5 * areaOf(text)

/** How far a box stands from where it was placed; turned or scaled ones stay about there. */
function readMove({ style, width, height }: Box) {
  const steps: Record<string, number | string>[] = Array.isArray(style.transform)
    ? style.transform
    : []
  const sum = (name: string, whole: number) =>
    steps
      .map((step) => step[name] ?? 0)
      .map((length) =>
        `${length}`.endsWith('%') ? (parseFloat(`${length}`) / 100) * whole : +length,
      )
      .reduce((one, other) => one + other, 0)
  return { x: sum('translateX', width), y: sum('translateY', height) }
}

function placeOfLetters({ text, style, type, props }: Box, x: number, y: number): Place {
  const { left, top, width, room, height, lines } = text!
  const wide = Math.max(...lines.map((line) => line.width))
  const share = { center: 0.5, right: 1, end: 1 }[style.textAlign as string] ?? 0
  const start = x + left + (width - wide) * share
  const isCentred = type === 'TextInput' && !props.multiline
  const upper = y + top + (isCentred ? Math.max(0, room - height) / 2 : 0)
  return { left: start, top: upper, right: start + wide, bottom: upper + height }
}

function liesOver(one: SeenText, other: SeenText) {
  const { left, top, right, bottom } = meet(one.place, other.place)
  return one.scroller === other.scroller && right - left > 2 && bottom - top > 5
}

/** A finger needs 44 points, also where less is seen. */
const FINGER = 44

function findNarrow(box: Box, y: number, reach: Place) {
  const touched = touchOf(box)
  const height = Math.min(y + touched.bottom, reach.bottom) - Math.max(y + touched.top, reach.top)
  return height < FINGER - 0.5
    ? [`A finger finds ${Math.round(height)} points of ${nameOf(box)}`]
    : []
}

/** From where to where a control takes presses, seen from its upper edge: also on what reaches beyond it. */
function touchOf({ height, props, style, children }: Box): { top: number; bottom: number } {
  const slop = props.hitSlop
  const { top = 0, bottom = 0 } =
    typeof slop === 'number' ? { top: slop, bottom: slop } : (slop ?? {})
  const parts = style.overflow === 'hidden' ? [] : children
  return {
    top: Math.min(-top, ...parts.map((part) => part.top + touchOf(part).top)),
    bottom: Math.max(height + bottom, ...parts.map((part) => part.top + touchOf(part).bottom)),
  }
}

function findHidden(box: Box, { left, top, right, bottom }: Place, reach: Place) {
  const hidden = {
    left: reach.left - left,
    right: right - reach.right,
    top: reach.top - top,
    bottom: bottom - reach.bottom,
  }
  return Object.entries(hidden)
    .filter(([, length]) => length > 2)
    .map(
      ([side, length]) => `${nameOf(box)} is out of sight by ${Math.round(length)} at the ${side}`,
    )
}

/** A name may be cut off, but no text that tells a number. */
function readText({ text, type, props }: Box): string[] {
  const { lines, lost, isWordBroken, shrunkTo, height, room, runs, width } = text!
  const words = runs.map((run) => run.text).join('')
  if (type === 'TextInput') {
    const isHint = !props.value && !props.defaultValue && !props.multiline
    return isHint && lines[0]!.width > width + 1 ? [`The hint “${words}” is cut off`] : []
  }
  const read = lines.map(({ pieces }) => pieces.map((piece) => piece.text).join('')).join(' | ')
  const faults = []
  if (lost && /\d/.test(words)) faults.push(`Cut off: “${read}” for “${words}”`)
  if (isWordBroken) faults.push(`Broken within a word: “${read}”`)
  if (shrunkTo < 0.8) faults.push(`“${words}” is shrunk to ${Math.round(shrunkTo * 100)} %`)
  if (height > room + 2) faults.push(`“${words}” is higher than its place`)
  return faults
}

/** A control with a name of its own is read out by that name and its value alone. */
function findUnsaid(box: Box) {
  const { onClick, accessibilityLabel: name, accessibilityValue: value } = box.props
  if (!name || !onClick) return []
  const said = `${name} ${value?.text ?? ''}`
  const shown = textsOf(box).flatMap((text) => text.match(/\d+(?:[.:]\d+)*/g) ?? [])
  const unsaid = shown.filter((number) => !said.includes(number))
  return unsaid.length > 0 ? [`${nameOf(box)} says nothing of ${unsaid.join(', ')}`] : []
}

function textsOf({ text, children }: Box): string[] {
  return text ? [text.runs.map((run) => run.text).join('')] : children.flatMap(textsOf)
}

/** Of cells that are each a part of the row's width, such as the days of a week, a row holds as many as fill it. */
function readGrid({ style, children }: Box) {
  const share = /^[\d.]+(?=%$)/.exec(children[0]?.style.width)?.[0]
  if (style.flexWrap !== 'wrap' || !share) return []
  const wanted = Math.min(children.length, Math.round(100 / Number(share)))
  const found = children.filter(({ top }) => top === children[0]!.top).length
  return found < wanted ? [`${found} cells in a row for ${wanted}`] : []
}

/** What a control or text is called. */
function nameOf(box: Box): string {
  const name =
    box.props['aria-label'] ?? box.props.accessibilityLabel ?? textsOf(box)[0] ?? box.type
  return `“${name.replaceAll('\n', ' ').slice(0, 40)}”`
}
