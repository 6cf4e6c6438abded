// Places React Native's components as a phone does: by Yoga, with React Native's own defaults.
import type { TestInstance } from 'test-renderer'
import Yoga, {
  Align,
  Direction,
  Display,
  Edge,
  Errata,
  FlexDirection,
  Gutter,
  Justify,
  MeasureMode,
  type Node,
  Overflow,
  PositionType,
  Wrap,
} from 'yoga-layout'
import { insets, PIXELS_OF_POINT, phone } from './phone.ts'
import { breakText, makeRun, type Props, type Run, shrinkToFit } from './text.ts'

const config = Yoga.Config.create()
config.setPointScaleFactor(PIXELS_OF_POINT)
config.setErrata(Errata.All)

/** A component at its place within its parent. */
export interface Box {
  type: string
  props: Props
  style: Props
  host: TestInstance
  node: Node
  children: Box[]
  left: number
  top: number
  width: number
  height: number
  breakText?: (room: number) => BrokenText
  text?: BrokenText & { left: number; top: number; width: number; room: number }
  scrolled?: Point
}
type BrokenText = ReturnType<typeof breakText> & { runs: readonly Run[]; shrunkTo: number }
interface Point {
  x: number
  y: number
}

const flatten = (style: unknown): Props =>
  Object.assign({}, ...[style].flat(Infinity).filter(Boolean))

const WORDS: Readonly<Record<string, Readonly<Record<string, unknown>>>> = {
  flexDirection: FlexDirection,
  justifyContent: Justify,
  alignContent: Align,
  alignItems: Align,
  alignSelf: Align,
  positionType: PositionType,
  flexWrap: { Nowrap: Wrap.NoWrap, Wrap: Wrap.Wrap, WrapReverse: Wrap.WrapReverse },
  overflow: Overflow,
  display: Display,
}
const LENGTHS =
  'width height minWidth minHeight maxWidth maxHeight flex flexGrow flexShrink flexBasis aspectRatio'
const SIDES = ['All', 'Horizontal', 'Vertical', 'Left', 'Right', 'Top', 'Bottom', 'Start', 'End']

function makeNode(style: Props) {
  const node = Yoga.Node.create(config)
  function set(name: string, ...values: unknown[]) {
    if (values.at(-1) == null) return
    const method = `set${name[0]!.toUpperCase()}${name.slice(1)}` as 'setMargin'
    ;(node[method] as (...values: unknown[]) => void)(...values)
  }
  for (const [name, words] of Object.entries(WORDS)) {
    const word: string = style[name === 'positionType' ? 'position' : name] ?? ''
    set(name, words[word.replace(/(?:^|-)(\w)/g, (_, letter) => letter.toUpperCase())])
  }
  for (const name of LENGTHS.split(' ')) set(name, style[name])
  for (const side of SIDES) {
    const edge = Edge[side as 'All']
    const ending = side === 'All' ? '' : side
    set('position', edge, ending ? style[side.toLowerCase()] : style.inset)
    set('margin', edge, style[`margin${ending}`])
    set('padding', edge, style[`padding${ending}`])
    set('border', edge, style[`border${ending}Width`])
  }
  set('gap', Gutter.All, style.gap)
  set('gap', Gutter.Row, style.rowGap)
  set('gap', Gutter.Column, style.columnGap)
  return node
}

/** What the phone's components add to the styles that they are given. */
const OWN_STYLES: Readonly<Record<string, (props: Props) => Props>> = {
  RCTScrollView: ({ horizontal }) => ({
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: horizontal ? 'row' : 'column',
    overflow: 'scroll',
  }),
  ActivityIndicator: ({ size }) =>
    size === 'large' ? { width: 36, height: 36 } : { width: 20, height: 20 },
  // The room that Android's own text fields keep free where the app names none.
  TextInput: ({ style }) => {
    const { padding, paddingVertical = padding, paddingHorizontal = padding } = flatten(style)
    return {
      ...(paddingVertical == null && { paddingTop: 10, paddingBottom: 11 }),
      ...(paddingHorizontal == null && { paddingLeft: 4, paddingRight: 4 }),
    }
  },
  RCTRefreshControl: () => ({ display: 'none' }),
  RNSScreenStackHeaderConfig: ({ hidden }) => (hidden ? { display: 'none' } : { height: 56 }),
}

const childrenOf = (host: TestInstance) =>
  host.children.filter((child): child is TestInstance => typeof child !== 'string')

/** Dialogs in it are added to the layers over the screen. */
function makeBox(host: TestInstance, layers: TestInstance[], givenStyle?: unknown): Box {
  const { type, props } = host
  const style = { ...OWN_STYLES[type]?.(props), ...flatten(givenStyle ?? props.style) }
  const place = { left: 0, top: 0, width: 0, height: 0 }
  const box: Box = { type, props, style, host, node: makeNode(style), children: [], ...place }
  if (type === 'Text') addText(box, gatherRuns(host, {}, props))
  else if (type === 'TextInput') addText(box, [readField(box)])
  else if (!type.startsWith('RNSVG'))
    for (const child of withoutCovered(host)) {
      if (child.type === 'Modal') {
        if (child.props.visible !== false) layers.push(child)
        continue
      }
      const isContent = type === 'RCTScrollView' && child.type === 'View'
      const direction = props.horizontal && { flexDirection: 'row' }
      const childStyle = isContent ? [direction, props.contentContainerStyle] : undefined
      const made = makeBox(child, layers, childStyle)
      box.node.insertChild(made.node, box.children.length)
      box.children.push(made)
    }
  return box
}

/** Tabs and screens that wait behind the one that is shown take no part. */
function withoutCovered(host: TestInstance) {
  const children = childrenOf(host)
  if (host.type === 'RNSScreenContainer')
    return children.filter(({ props }) => props.activityState === 2)
  if (host.type !== 'RNSScreenStack') return children
  const isOpaque = ({ props }: TestInstance) => !props.stackPresentation?.startsWith('transparent')
  return children.slice(Math.max(0, children.findLastIndex(isOpaque)))
}

function gatherRuns(host: TestInstance, inherited: Props, props: Props): Run[] {
  const { opacity: _, ...style } = { ...inherited, ...flatten(host.props.style) }
  return host.children.flatMap((child) => {
    if (typeof child === 'string') return makeRun(child, style, props)
    return child.type === 'Text' ? gatherRuns(child, style, props) : []
  })
}

function readField({ props, style }: Box) {
  const typed = props.value || props.defaultValue
  const colour = typed ? {} : { color: props.placeholderTextColor ?? '#999' }
  return makeRun(typed || props.placeholder || ' ', { ...style, ...colour }, props)
}

function addText(box: Box, runs: readonly Run[]) {
  if (runs.length === 0) return
  const { multiline, numberOfLines, adjustsFontSizeToFit } = box.props
  const isLine = box.type === 'TextInput' && !multiline
  // Yoga asks for the same widths again and again.
  const broken = new Map<number, BrokenText>()
  box.breakText = (width) => {
    const room = isLine ? Infinity : width
    const known = broken.get(room)
    if (known) return known
    const fitting =
      adjustsFontSizeToFit && numberOfLines ? shrinkToFit(runs, room, numberOfLines) : runs
    const shrunkTo = fitting[0]!.size / runs[0]!.size
    const text = { ...breakText(fitting, room, isLine ? 1 : numberOfLines), shrunkTo, runs }
    broken.set(room, text)
    return text
  }
  box.node.setMeasureFunc((room, mode) => {
    const wanted = mode === MeasureMode.Exactly ? room : box.breakText!(Infinity).width
    const width = mode === MeasureMode.AtMost ? Math.min(wanted, room) : wanted
    return { width, height: box.breakText!(width).height }
  })
}

function readPlaces(box: Box) {
  const { node } = box
  Object.assign(box, node.getComputedLayout())
  if (box.breakText) {
    const [left, top, right, bottom] = [Edge.Left, Edge.Top, Edge.Right, Edge.Bottom].map(
      (edge) => node.getComputedPadding(edge) + node.getComputedBorder(edge),
    ) as [number, number, number, number]
    const width = box.width - left - right
    box.text = { ...box.breakText(width), left, top, width, room: box.height - top - bottom }
  }
  box.children.forEach(readPlaces)
  if (box.type !== 'RCTScrollView') return
  const content = box.children.at(-1)!
  const { x = 0, y = 0 }: Partial<Point> =
    scrolledTo.get(keyOf(box.host)) ?? box.props.contentOffset ?? {}
  const within = (offset: number, hidden: number) => Math.max(0, Math.min(offset, hidden))
  box.scrolled = {
    x: within(x, content.width - box.width),
    y: within(y, content.height - box.height),
  }
}

/** From the top of a box down to the line that its first letters stand on. */
function findBaseline(
  box: Box,
  inText = ({ text }: Box) => text!.top + text!.lines[0]!.above,
): number {
  if (box.text) return inText(box)
  const first = box.children.find(
    ({ style }) => style.position !== 'absolute' && style.display !== 'none',
  )
  return first ? first.top + findBaseline(first, inText) : box.height
}

/**
 * Yoga's version for JavaScript can't be told where the letters of a text stand, and takes its lower edge for that.
 * Margins make up for it.
 */
function alignBaselines(box: Box) {
  const lines: { level: number; children: Box[] }[] = []
  for (const child of box.children) {
    const { position, alignSelf = box.style.alignItems } = child.style
    const isAligned = alignSelf === 'baseline' && position !== 'absolute'
    if (!isAligned || !box.style.flexDirection?.startsWith('row')) continue
    const level = child.top + findBaseline(child, ({ height }) => height)
    const line = lines.at(-1)
    if (line && Math.abs(level - line.level) <= 3) line.children.push(child)
    else lines.push({ level, children: [child] })
  }
  if (lines.length > 0) box.node.setAlignItems(Align.FlexStart)
  for (const { children } of lines) {
    const lowest = Math.max(...children.map((child) => findBaseline(child)))
    for (const child of children) {
      const { marginTop, marginVertical, margin } = child.style
      const space = (marginTop ?? marginVertical ?? margin ?? 0) + lowest - findBaseline(child)
      child.node.setAlignSelf(Align.FlexStart)
      child.node.setMargin(Edge.Top, space)
      // In a row that wraps, Yoga leaves out the margin where it places a child.
      if (box.style.flexWrap === 'wrap') child.node.setPosition(Edge.Top, space)
    }
  }
  box.children.forEach(alignBaselines)
}

/** The screen and the dialogs over it, from the lowest to the highest. */
export function layOut(container: TestInstance, height = phone.height): Box[][] {
  const layers = [container]
  const placed: Box[][] = []
  // Each may add further ones.
  for (const layer of layers) {
    const root = makeNode({ width: phone.width, height })
    const boxes = childrenOf(layer).map((child) => makeBox(child, layers))
    boxes.forEach(({ node }, index) => root.insertChild(node, index))
    function place() {
      root.calculateLayout(phone.width, height, Direction.LTR)
      boxes.forEach(readPlaces)
    }
    place()
    boxes.forEach(alignBaselines)
    place()
    root.freeRecursive()
    placed.push(boxes)
  }
  return placed
}

const LONGEST = 3500
/** How far the longest page on the screen scrolls; of endless lists the beginning is enough. */
export function findHidden(boxes: readonly Box[]): number {
  const hidden = boxes.map(({ children, props, scrolled, height }) =>
    Math.max(
      findHidden(children),
      scrolled && !props.horizontal ? children.at(-1)!.height - height : 0,
    ),
  )
  return Math.min(LONGEST, Math.max(0, ...hidden))
}

/** What the renderer keeps for a component as long as it is on the screen. */
const keyOf = (host: TestInstance): object => host.unstable_fiber!.stateNode

const scrolledTo = new WeakMap<object, Partial<Point>>()
export const scroll = (key: object, place: Partial<Point>) => scrolledTo.set(key, place)

interface KnownPlace extends Point {
  width: number
  height: number
  scrolled?: Point
}
const told = new WeakMap<object, KnownPlace & { news: string }>()
/** Where a component stands on the screen, and how far its content is scrolled. */
export const placeOf = (key: object): KnownPlace | undefined => told.get(key)

/** Calls that tell the components their new places; none once they know them all. */
export function findNews(boxes: readonly Box[], parent = { x: 0, y: 0 }): (() => void)[] {
  return boxes.flatMap((box) => {
    const { props, left: x, top: y, width, height, scrolled } = box
    const place = { x: parent.x + x, y: parent.y + y }
    const inside = scrolled ? { x: place.x - scrolled.x, y: place.y - scrolled.y } : place
    const calls = findNews(box.children, inside)
    const layout = { x, y, width, height }
    const content = scrolled && box.children.at(-1)!
    const contentSize = content && { width: content.width, height: content.height }
    const news = JSON.stringify([layout, contentSize, scrolled])
    const before = told.get(keyOf(box.host))
    told.set(keyOf(box.host), { news, ...place, width, height, scrolled })
    if (before?.news === news) return calls
    const nativeEvent = { layout, contentSize, layoutMeasurement: layout, contentOffset: scrolled }
    const event = { nativeEvent, persist() {} }
    const { x: leftAt, y: topAt } = before?.scrolled ?? { x: 0, y: 0 }
    const hasMoved = scrolled && (scrolled.x !== leftAt || scrolled.y !== topAt)
    if (props.onInsetsChange)
      calls.push(() => props.onInsetsChange({ nativeEvent: { insets, frame: layout } }))
    if (props.onLayout) calls.push(() => props.onLayout(event))
    if (contentSize && props.onContentSizeChange)
      calls.push(() => props.onContentSizeChange(contentSize.width, contentSize.height))
    if (hasMoved && props.onScroll) calls.push(() => props.onScroll(event))
    return calls
  })
}
