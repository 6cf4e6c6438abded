import type { PictureSize } from '@/platform/pictures.types'

/** A place of the picture: from (0, 0) at its top left to (1, 1) at its bottom right. */
export interface NormalizedPoint {
  readonly x: number
  readonly y: number
}

export interface PrivacyRect extends NormalizedPoint {
  readonly id: string
  readonly w: number
  readonly h: number
}

/** What one movement of the brush covers, with the box around it. */
export interface PrivacyStroke extends PrivacyRect {
  readonly points: readonly NormalizedPoint[]
  /** The brush's diameter as a part of the picture's shorter side. */
  readonly width: number
}

export type PrivacyRedaction = PrivacyRect | PrivacyStroke

/** Where a picture is drawn on a stage before any zoom. */
export interface ImageFrame extends PictureSize {
  readonly x: number
  readonly y: number
}

export const MAX_PRIVACY_STROKE_POINTS = 1600
export const MIN_PRIVACY_STROKE_WIDTH = 0.003
export const MAX_PRIVACY_STROKE_WIDTH = 0.24

export const clampPrivacyValue = (value: number, min = 0, max = 1) =>
  Math.min(max, Math.max(min, value))

export const isPrivacyStroke = (redaction: PrivacyRedaction): redaction is PrivacyStroke =>
  'points' in redaction

/** The whole picture in the middle of the container, as large as fits; without an extent while either has none. */
export function calculateContainedImageFrame(
  container: PictureSize,
  image: PictureSize,
): ImageFrame {
  const scale = Math.min(container.width / image.width, container.height / image.height)
  if (!(scale > 0 && scale < Infinity)) return { x: 0, y: 0, width: 0, height: 0 }
  const width = image.width * scale
  const height = image.height * scale
  return { x: (container.width - width) / 2, y: (container.height - height) / 2, width, height }
}

/** How the picture is seen: enlarged around the middle of its frame, then moved. */
export interface Viewport extends NormalizedPoint {
  readonly scale: number
}

/** The place of the picture under a point of the stage. Beside the picture there is none, or the nearest edge. */
export function stagePointToNormalizedImage(
  point: NormalizedPoint,
  frame: ImageFrame,
  { scale, x: translateX, y: translateY }: Viewport,
  clampOutside = false,
): NormalizedPoint | null {
  if (frame.width <= 0 || frame.height <= 0) return null
  const x = (point.x - frame.x - frame.width / 2 - translateX) / scale / frame.width + 0.5
  const y = (point.y - frame.y - frame.height / 2 - translateY) / scale / frame.height + 0.5
  const inside = { x: clampPrivacyValue(x), y: clampPrivacyValue(y) }
  return clampOutside || (inside.x === x && inside.y === y) ? inside : null
}

/** Moves a zoomed picture no further than its frame stays filled. */
export function clampZoomTranslation(
  translation: NormalizedPoint,
  frame: PictureSize,
  scale: number,
): NormalizedPoint {
  const maxX = (frame.width * (scale - 1)) / 2
  const maxY = (frame.height * (scale - 1)) / 2
  return {
    x: clampPrivacyValue(translation.x, -maxX, maxX),
    y: clampPrivacyValue(translation.y, -maxY, maxY),
  }
}

export function createPrivacyStroke(
  id: string,
  points: readonly NormalizedPoint[],
  width: number,
): PrivacyStroke {
  const half = width / 2
  const xs = points.map(({ x }) => x)
  const ys = points.map(({ y }) => y)
  const x = clampPrivacyValue(Math.min(...xs) - half)
  const y = clampPrivacyValue(Math.min(...ys) - half)
  const w = clampPrivacyValue(Math.max(...xs) + half) - x
  const h = clampPrivacyValue(Math.max(...ys) + half) - y
  return { id, x, y, w, h, points, width }
}

/** The stroke's diameter where the picture is drawn in this size. */
export const privacyStrokeWidthForFrame = (stroke: PrivacyStroke, frame: PictureSize) =>
  stroke.width * Math.min(frame.width, frame.height)

export function privacyStrokeToSvgPath({ points }: PrivacyStroke, frame: PictureSize): string {
  const places = points.map(({ x, y }) => `${x * frame.width} ${y * frame.height}`)
  // A line without length gets the round ends of any other: a dot.
  return `M ${places.join(' L ')}${places.length === 1 ? ` L ${places[0]}` : ''}`
}
