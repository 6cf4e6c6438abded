/** What sort of result it is: only numbers are drawn on a line, and only like is compared with like. */
export type ValueKind = 'numeric' | 'ordinal' | 'categorical' | 'text'

/** Reads a stored value kind, the words of earlier versions included. */
export function normalizeValueKind(stored: string | null | undefined): ValueKind {
  if (stored === 'ordinal' || stored === 'qualitative') return 'ordinal'
  if (stored === 'categorical' || stored === 'titer') return 'categorical'
  return stored === 'text' ? 'text' : 'numeric'
}
