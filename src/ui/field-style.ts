import { C, L, T } from '@/ui/tokens'

/** A field to type in. */
export const fieldStyle = {
  ...T.body,
  // Browsers on phones zoom into anything smaller.
  fontSize: 16,
  minWidth: 0,
  minHeight: 48,
  paddingHorizontal: L.space.md,
  borderWidth: 1,
  borderColor: C.lineStrong,
  borderRadius: L.radius.input,
  backgroundColor: C.paper,
  color: C.ink,
  // Else the browser's frame around the field is cut off where the fields scroll.
  outlineOffset: -2,
} as const
