import {
  clampPrivacyValue,
  type ImageFrame,
  type NormalizedPoint,
  type PrivacyRect,
  type PrivacyRedaction,
} from '@/capture/privacy-mask/privacy-redaction'
import { L } from '@/ui/tokens'

/** How far a finger must go before it draws a box, on the screen. */
const MIN_DRAG_DISTANCE = 3

interface BoxDrag {
  imageFrame: ImageFrame
  /** The zoom, which makes the least box smaller on the picture. */
  scale?: number
  minDragDistance?: number
  minScreenSize?: number
}

/** The box that a finger draws from one corner to the other; null while it has hardly moved. */
export function createPrivacyRedaction(
  id: string,
  start: NormalizedPoint,
  end: NormalizedPoint,
  {
    imageFrame,
    scale = 1,
    minDragDistance = MIN_DRAG_DISTANCE,
    minScreenSize = L.privacyMask.minimumBoxScreenSize,
  }: BoxDrag,
): PrivacyRect | null {
  const width = imageFrame.width * scale
  const height = imageFrame.height * scale
  const dragged = Math.hypot((end.x - start.x) * width, (end.y - start.y) * height)
  if (dragged === 0 || dragged < minDragDistance) return null
  const [x, w] = spanFromDrag(start.x, end.x, minScreenSize / width)
  const [y, h] = spanFromDrag(start.y, end.y, minScreenSize / height)
  return { id, x, y, w, h }
}

/** Grows from where the drag began, and stays on the picture. */
function spanFromDrag(from: number, to: number, minSize: number): [start: number, size: number] {
  const anchor = clampPrivacyValue(from)
  const target = clampPrivacyValue(to)
  const size = Math.max(Math.abs(target - anchor), Math.min(1, minSize))
  const start = target < anchor ? anchor - size : anchor
  return [clampPrivacyValue(start, 0, 1 - size), size]
}

export const pointInPrivacyRedaction = (
  { x, y, w, h }: PrivacyRedaction,
  point: NormalizedPoint,
  toleranceX = 0,
  toleranceY = toleranceX,
) =>
  point.x >= x - toleranceX &&
  point.x <= x + w + toleranceX &&
  point.y >= y - toleranceY &&
  point.y <= y + h + toleranceY

/** The topmost mask at a point. */
export const hitTestPrivacyRedaction = (
  redactions: readonly PrivacyRedaction[],
  point: NormalizedPoint,
  toleranceX = 0,
  toleranceY = toleranceX,
): PrivacyRedaction | null =>
  redactions.findLast((mask) => pointInPrivacyRedaction(mask, point, toleranceX, toleranceY)) ??
  null

export type PrivacyCorner = 'topLeft' | 'topRight' | 'bottomLeft' | 'bottomRight'

/** Of corners equally near, the first one counts. */
const corners: readonly PrivacyCorner[] = ['topLeft', 'topRight', 'bottomLeft', 'bottomRight']
const isLeft = (corner: PrivacyCorner) => corner === 'topLeft' || corner === 'bottomLeft'
const isTop = (corner: PrivacyCorner) => corner === 'topLeft' || corner === 'topRight'

export function hitTestPrivacyCorner(
  { x, y, w, h }: PrivacyRedaction,
  point: NormalizedPoint,
  toleranceX: number,
  toleranceY: number,
): PrivacyCorner | null {
  let nearest: PrivacyCorner | null = null
  let least = Infinity
  for (const corner of corners) {
    const awayX = Math.abs(point.x - (isLeft(corner) ? x : x + w))
    const awayY = Math.abs(point.y - (isTop(corner) ? y : y + h))
    if (awayX > toleranceX || awayY > toleranceY) continue
    const distance = Math.hypot(awayX / (toleranceX || 1), awayY / (toleranceY || 1))
    if (distance >= least) continue
    nearest = corner
    least = distance
  }
  return nearest
}

/** Stays on the picture. */
export const movePrivacyRedaction = (box: PrivacyRect, delta: NormalizedPoint): PrivacyRect => ({
  ...box,
  x: clampPrivacyValue(box.x + delta.x, 0, 1 - box.w),
  y: clampPrivacyValue(box.y + delta.y, 0, 1 - box.h),
})

/** Drags one corner to a point; the opposite one stays where it is. */
export function resizePrivacyRedaction(
  box: PrivacyRect,
  corner: PrivacyCorner,
  point: NormalizedPoint,
  minWidth: number,
  minHeight: number,
): PrivacyRect {
  const [x, w] = dragEdge(box.x, box.w, point.x, minWidth, isLeft(corner))
  const [y, h] = dragEdge(box.y, box.h, point.y, minHeight, isTop(corner))
  return { ...box, x, y, w, h }
}

function dragEdge(start: number, size: number, to: number, minSize: number, isFirst: boolean) {
  const end = start + size
  if (!isFirst) return [start, clampPrivacyValue(to, Math.min(1, start + minSize)) - start] as const
  const first = clampPrivacyValue(to, 0, Math.max(0, end - minSize))
  return [first, end - first] as const
}
