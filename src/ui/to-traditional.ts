let traditionalTexts: ReadonlyMap<string, string> = new Map()

/**
 * Brings in the Traditional form of every text that the app shows, which only its readers need. Says
 * whether it is there.
 */
export async function loadTraditional(): Promise<boolean> {
  try {
    const { default: table } = await import('@/ui/texts/traditional.json')
    traditionalTexts = new Map(Object.entries(table))
    return true
  } catch {
    // Without a connection the browser cannot fetch it: Simplified Chinese is then shown instead.
    return false
  }
}

/**
 * A copy with every text of the app inside in its Traditional form; keys and anything else stay, and
 * so does every text before `loadTraditional` has succeeded.
 */
export function toTraditional<T>(value: T): T {
  return mapTexts(value, toTraditionalText)
}

export function toTraditionalText(text: string): string {
  return traditionalTexts.get(text) ?? text
}

/** A copy with every text inside changed, at any depth. */
export function mapTexts<T>(value: T, change: (text: string) => string): T
export function mapTexts(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === 'string') return change(value)
  if (Array.isArray(value)) return value.map((item) => mapTexts(item, change))
  if (value?.constructor !== Object) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, mapTexts(item, change)]),
  )
}
