/**
 * The right wings of the butterfly on a 100 × 100 field, from the point (50, 48) where all four
 * meet. The left ones are their mirror image.
 */
export const upperWing =
  'M50 48 C50 28 62 5.5 83.5 5 C92 4.8 96.5 10 96.5 18 C96.5 35 86 50 68 50 C61.5 50 56 49 50 48 Z'
export const lowerWing = 'M50 48 C61 51 82 55 82 67 C82 76 74 89 66.5 89 C56.5 89 51 64 50 48 Z'

/** Two leaves of one sprig on a 130 × 130 field, each with its rib left open. */
export const tallLeaf =
  'M60 122 C48 92 46 44 106 8 C124 60 104 108 60 122 C68 94 78 70 95 42 C74 68 64 94 60 122 Z'
export const shortLeaf =
  'M55 122 C28 122 6 100 8 64 C38 64 54 90 55 122 C47 108 38 95 26 83 C36 96 45 109 55 122 Z'
