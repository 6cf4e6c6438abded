import type { DictLike } from 'opencc-js/cn2t'

type OpenCC = typeof import('opencc-js/cn2t')

let opencc: OpenCC | null = null

/**
 * Brings in the dictionary, which is as heavy as the rest of the app, so only those who read
 * Traditional Chinese load it. Says whether it is there.
 */
export async function loadTraditional(): Promise<boolean> {
  try {
    opencc ??= await import('opencc-js/cn2t')
    return true
  } catch {
    // Without a connection the browser cannot fetch it: Simplified Chinese is then shown instead.
    return false
  }
}

/**
 * A copy with every text inside turned from Simplified into Traditional Chinese; keys stay.
 * Before `loadTraditional` has succeeded, the value comes back as it is. Each call costs some
 * milliseconds, however little it converts: hand in many texts as one list or record.
 */
export function toTraditional<T>(value: T): T {
  if (!opencc) return value
  const neighbours = new Set<string>()
  mapTexts(value, (text) => {
    for (let i = 0; i < text.length - 1; i++) neighbours.add(text.slice(i, i + 2))
    return text
  })
  return mapTexts(value, converterFor(neighbours, opencc)) as T
}

export function toTraditionalText(text: string): string {
  return toTraditional(text)
}

// With all its 49,000 phrases the converter takes 50 MB and, on phones, which interpret the code,
// seconds to build. A phrase whose first two characters never meet in the texts cannot match, so it
// is left out.
function converterFor(neighbours: Set<string>, { ConverterFactory, Locale }: OpenCC) {
  const canMatch = (entry: string) => entry[1] === ' ' || neighbours.has(entry.slice(0, 2))
  const keepUseful = (dictionary: DictLike) =>
    typeof dictionary === 'string' ? dictionary.split('|').filter(canMatch).join('|') : dictionary
  const toCharacters = (Locale.from.cn ?? []).map((dictionaries) =>
    dictionaries.map(keepUseful).filter((dictionary) => dictionary.length > 0),
  )
  return ConverterFactory(...toCharacters, ...(Locale.to.tw ?? []))
}

function mapTexts(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === 'string') return change(value)
  if (Array.isArray(value)) return value.map((item) => mapTexts(item, change))
  if (value?.constructor !== Object) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, mapTexts(item, change)]),
  )
}
