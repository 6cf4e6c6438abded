export const cleanTranscript = (text = '') => text.trim().replace(/\s+/g, ' ')

/** Recognisers repeat what they said before, whole or as the beginning of more. */
export function joinTranscripts(earlier: string, later: string) {
  const before = cleanTranscript(earlier)
  const after = cleanTranscript(later)
  if (after.startsWith(before)) return after
  return before.endsWith(after) ? before : `${before} ${after}`
}

/** Goes on in the last line of the note. */
export function appendVoiceTranscript(note: string, transcript: string) {
  const said = transcript.trim()
  if (!said) return note
  const before = note.trimEnd()
  return before ? `${before} ${said}` : said
}

/** One for each line and sentence. A full stop ends none, for it stands in numbers too. */
export function splitVoiceTranscriptParagraphs(text: string) {
  return text
    .split(/[\r\n]+|(?<=[!;?。！；？])/)
    .map((piece) => piece.trim())
    .filter(Boolean)
}

export function appendVoiceTranscriptParagraphs(note: string, transcript: string) {
  const said = splitVoiceTranscriptParagraphs(transcript)
  return said.length > 0 ? [...splitVoiceTranscriptParagraphs(note), ...said].join('\n') : note
}
