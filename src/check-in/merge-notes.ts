type Note = string | null

/** A note that was changed in two places since the base: of neither anything is lost. */
export function mergeNotes(base: Note, current: Note, edited: Note): Note {
  if (edited === base) return current
  if (current === base || !current) return edited
  if (!edited || current.includes(edited)) return current
  if (edited.includes(current)) return edited
  // What was added around the base stays around what took its place.
  return base && current.includes(base)
    ? current.replace(base, () => edited)
    : `${current}\n${edited}`
}
