// Draws placed boxes as a page for a browser, which then needs to place nothing itself.
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { Children, createElement, type ReactElement, type ReactNode } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import type { TestInstance } from 'test-renderer'
import type { Box } from './boxes.ts'
import { insets, phone } from './phone.ts'
import { fontFiles, fontName, type Props } from './text.ts'

export function drawPage(layers: readonly Box[][], height = phone.height) {
  const screen = { position: 'relative', width: phone.width, height, overflow: 'hidden' }
  const bar = { position: 'absolute', left: 0, right: 0, background: 'rgba(0, 0, 0, 0.07)' }
  const fonts = fontFiles
    .map((file) => `@font-face { font-family: "${fontName(file)}"; src: url("${address(file)}") }`)
    .join('\n')
  return renderToStaticMarkup(
    h(
      'body',
      null,
      h('meta', { charSet: 'utf-8' }),
      h('style', { dangerouslySetInnerHTML: { __html: `${fonts}\nbody { margin: 0 }` } }),
      h(
        'div',
        { style: screen },
        layers.flat().map(drawBox),
        h('div', { style: { ...bar, top: 0, height: insets.top } }),
        h('div', { style: { ...bar, bottom: 0, height: insets.bottom } }),
      ),
    ),
  )
}

const h = (tag: string, attributes: object | null, ...content: ReactNode[]) =>
  createElement(tag, attributes, ...content.flat(3))

const address = (file: string) => pathToFileURL(resolve(file)).href

const CORNERS = ['', 'TopLeft', 'TopRight', 'BottomLeft', 'BottomRight'].map(
  (corner) => `border${corner}Radius`,
)
const LOOKS = 'backgroundColor backgroundImage boxShadow display filter opacity'
const BORDERS = ['', 'Top', 'Right', 'Bottom', 'Left'].flatMap((side) =>
  ['Width', 'Color', 'Style'].map((part) => `border${side}${part}`),
)
const pick = (style: Props, names: readonly string[]) =>
  Object.fromEntries(names.filter((name) => style[name] != null).map((name) => [name, style[name]]))
const filling = { position: 'absolute', inset: 0, boxSizing: 'border-box' }

function drawBox(box: Box): ReactElement {
  const { type, style, host, left, top, width, height, scrolled } = box
  const looks = {
    ...pick(style, [...LOOKS.split(' '), ...CORNERS]),
    transform: writeTransform(style.transform),
    overflow: style.overflow && 'hidden',
    position: 'absolute',
    left,
    top,
    width,
    height,
  }
  const border = {
    borderStyle: 'solid',
    borderWidth: 0,
    ...pick(style, [...BORDERS, ...CORNERS]),
    ...filling,
  }
  const moved = scrolled && { transform: `translate(${-scrolled.x}px, ${-scrolled.y}px)` }
  return h(
    'div',
    { style: looks },
    type === 'Image' && drawImage(box),
    h('div', { style: border }),
    type.startsWith('RNSVG') && drawSvg(host),
    box.text && drawText(box),
    h('div', { style: { ...filling, ...moved } }, box.children.map(drawBox)),
  )
}

function writeTransform(steps: unknown) {
  if (!Array.isArray(steps)) return
  return steps
    .flatMap((step: Props) => Object.entries(step))
    .map(([name, value]) => {
      const isLength = name.startsWith('translate') && typeof value === 'number'
      return `${name}(${value}${isLength ? 'px' : ''})`
    })
    .join(' ')
}

function drawImage({ props, style }: Box) {
  const source = [props.source].flat()[0]
  const file = source?.testUri?.replace(/^(\.\.\/)+/, '') ?? fileURLToPath(source?.uri)
  const src = `data:;base64,${readFileSync(file, 'base64')}`
  const fit = props.resizeMode ?? 'cover'
  const tint = props.tintColor ?? style.tintColor
  const mask = `url("${src}") center / ${fit} no-repeat`
  return tint
    ? h('div', { style: { ...filling, background: tint, mask } })
    : h('img', { src, style: { ...filling, width: '100%', height: '100%', objectFit: fit } })
}

function drawText({ type, props, style, text }: Box) {
  const { left, top, width, room, height, lines } = text!
  const isCentred = type === 'TextInput' && !props.multiline
  let y = top + (isCentred ? Math.max(0, room - height) / 2 : 0)
  const drawn = lines.map((line) => {
    const share = { center: 0.5, right: 1, end: 1 }[style.textAlign as string] ?? 0
    let x = left + (width - line.width) * share
    const baseline = y + line.above
    y = baseline + line.below
    return line.pieces.map(({ run, text, width }) => {
      const look = {
        font: `${run.size}px "${run.font}", "Noto Sans CJK SC", "Noto Sans SC"`,
        fontVariantNumeric: run.style.fontVariant?.join(' '),
        letterSpacing: run.spacing,
        fill: run.style.color ?? '#000',
        textDecoration: run.style.textDecorationLine,
        whiteSpace: 'pre',
      }
      const piece = h('text', { x, y: baseline, style: look }, text)
      x += width
      return piece
    })
  })
  return h('svg', { style: { ...filling, overflow: 'visible' } }, drawn)
}

const SHAPES =
  'Svg G Path Circle Ellipse Rect Line Polyline Polygon Text Defs ClipPath LinearGradient RadialGradient'

/** The phone's components hold numbers for the drawing library. What the app gave for them is plain SVG. */
function drawSvg(host: TestInstance): ReactElement | null {
  let fiber = host.unstable_fiber
  while (fiber && !SHAPES.split(' ').includes(fiber.type.displayName)) fiber = fiber.return
  if (!fiber) return null
  const name: string = fiber.type.displayName
  const tag = name[0]!.toLowerCase() + name.slice(1)
  const { children, ...given } = fiber.memoizedProps as { children: ReactNode }
  const attributes = Object.entries(given).filter(([, value]) => /string|number/.test(typeof value))
  const shapes = host.children.map((child) => typeof child !== 'string' && drawSvg(child))
  const stops = () =>
    Children.toArray(children).map((stop) => h('stop', (stop as ReactElement<Props>).props))
  const content = tag === 'text' ? children : tag.endsWith('Gradient') ? stops() : shapes
  const sizes = tag === 'svg' && { style: { ...filling, width: '100%', height: '100%' } }
  return h(tag, { ...Object.fromEntries(attributes), ...sizes }, content)
}
