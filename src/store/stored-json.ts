/** What a column holds, or null where its text can't be read: then a reader goes on without it. */
export function parseStoredJson(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

/** Whether it is an object with names: neither a list nor nothing. */
export function isRecord<Value>(value: Value): value is Value & object {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The elements of a stored list; none where it can't be read as one. */
export function parseStoredList(text: string | null | undefined): unknown[] {
  const value = parseStoredJson(text)
  return Array.isArray(value) ? value : []
}
