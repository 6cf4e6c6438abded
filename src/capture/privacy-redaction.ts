/** A place of the picture: from (0, 0) at its top left to (1, 1) at its bottom right. */
export interface NormalizedPoint {
  x: number
  y: number
}

export interface PrivacyRect extends NormalizedPoint {
  id: string
  w: number
  h: number
}

/** What one movement of the brush covers, with the box around it. */
export interface PrivacyStroke extends PrivacyRect {
  points: readonly NormalizedPoint[]
  /** The brush's diameter as a part of the picture's shorter side. */
  width: number
}

export type PrivacyRedaction = PrivacyRect | PrivacyStroke
