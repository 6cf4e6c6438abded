/**
 * The right wings of the butterfly on a 100 × 100 field, from the point (50, 48) where all four
 * meet. The left ones are their mirror image.
 */
export const upperWing =
  'M50 48 C50 30 55 15.5 70 8.5 C85 1.5 96.5 3 96.5 18.5 C96.5 34 87.5 47 73 50 C65.5 51.5 58 50 50 48 Z'
export const lowerWing =
  'M50 48 C58 50 67 53 74.5 57.5 C83.5 63 83.5 69 78 79 C72 90 64.5 93 57.5 80.5 C52 70.5 50.8 58 50 48 Z'

/** Two leaves of one sprig on a 130 × 130 field, each with its rib left open. */
export const tallLeaf =
  'M60 122 C48 92 46 44 106 8 C124 60 104 108 60 122 C68 94 78 70 95 42 C74 68 64 94 60 122 Z'
export const shortLeaf =
  'M55 122 C28 122 6 100 8 64 C38 64 54 90 55 122 C47 108 38 95 26 83 C36 96 45 109 55 122 Z'
