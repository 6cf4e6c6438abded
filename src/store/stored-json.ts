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
