import type { PictureSize } from '@/platform/pictures.types'

/** Where the photo lies: its left top corner, from that of the frame it is seen through. */
export interface PhotoPlace {
  x: number
  y: number
  scale: number
}

const MOST_ZOOM = 4
/** How much further than it may the photo gives way to the fingers, before it springs back. */
const GIVE = 1.25

export const AT_FIRST: PhotoPlace = { x: 0, y: 0, scale: 1 }

/** The part of the window that a photo is seen through. */
export const frameIn = (window: PictureSize): PictureSize => ({
  width: Math.max(1, window.width),
  height: Math.max(1, Math.round(window.height * 0.82)),
})

/** A photo is as wide as its frame, and at least as high: a tall one is a column to scroll through. */
export const layOutPhoto = (frame: PictureSize, ratio: number): PictureSize => ({
  width: frame.width,
  height: Math.max(frame.height, Math.round(frame.width / ratio)),
})

/** Scales the photo; what lies under the point stays there. */
export function zoomAt(
  place: PhotoPlace,
  factor: number,
  point: { x: number; y: number },
  give = 1,
): PhotoPlace {
  const scale = Math.min(Math.max(place.scale * factor, 1 / give), MOST_ZOOM * give)
  const change = scale / place.scale
  return {
    x: point.x - (point.x - place.x) * change,
    y: point.y - (point.y - place.y) * change,
    scale,
  }
}

/** The same under fingers, which may pull a little too far. */
export const pinchAt = (place: PhotoPlace, factor: number, point: { x: number; y: number }) =>
  zoomAt(place, factor, point, GIVE)

/** The nearest place at which the photo fills its frame, or else lies in its middle. */
export function keepInView(place: PhotoPlace, frame: PictureSize, ratio: number): PhotoPlace {
  const photo = layOutPhoto(frame, ratio)
  const picture = { width: frame.width, height: Math.min(photo.height, frame.width / ratio) }
  const { x, y, scale } = zoomAt(place, 1, { x: frame.width / 2, y: frame.height / 2 })
  const keep = (start: number, side: 'width' | 'height') => {
    // A wide picture leaves an empty band at both of its sides.
    const band = ((photo[side] - picture[side]) / 2) * scale
    const room = frame[side] - picture[side] * scale
    return (room >= 0 ? room / 2 : Math.min(Math.max(start + band, room), 0)) - band
  }
  return { x: keep(x, 'width'), y: keep(y, 'height'), scale }
}
