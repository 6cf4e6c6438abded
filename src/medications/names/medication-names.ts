import { MEDICATION_CHAR_READINGS } from '@/medications/names/character-readings'
import {
  COMMON_MEDICATION_NAMES,
  type MedicationNameOption,
} from '@/medications/names/common-medication-names'

/** One form for all ways of writing a name: FK-506 and fk506. */
export function normalizeMedicationName(text: string): string {
  return text.toLowerCase().replace(/[\s\-_.·()（）]+/g, '')
}

const entries = COMMON_MEDICATION_NAMES.map((option) => ({
  option,
  name: normalizeMedicationName(option.name),
  aliases: option.aliases.map(normalizeMedicationName),
}))

export function resolveMedicationName(text: string): MedicationNameOption | null {
  const wanted = normalizeMedicationName(text)
  const found = entries.find(({ name, aliases }) => name === wanted || aliases.includes(wanted))
  return found?.option ?? null
}

/** The best first; those that fit equally well in the order of the list. */
export function getMedicationNameSuggestions(text: string, limit = 6): MedicationNameOption[] {
  const query = normalizeMedicationName(text)
  if (!query) return []
  return entries
    .map((entry) => ({ option: entry.option, rank: rankEntry(entry, query) }))
    .filter(({ rank }) => rank >= 0)
    .sort((a, b) => a.rank - b.rank)
    .slice(0, Math.max(0, limit))
    .map(({ option }) => option)
}

/** 0 fits best, -1 doesn't fit. */
function rankEntry({ option, name, aliases }: (typeof entries)[number], query: string): number {
  const isWithin = (text: string) => isSubstringCandidate(query) && text.includes(query)
  return [
    name === query,
    aliases.includes(query),
    name.startsWith(query),
    aliases.some((alias) => alias.startsWith(query)),
    matchesPinyinPrefix(option.name, query),
    option.aliases.some((alias) => matchesPinyinPrefix(alias, query)),
    isWithin(name),
    aliases.some(isWithin),
  ].indexOf(true)
}

export const isChinese = (text: string) => /[\u3400-\u9fff]/.test(text)

/** A single letter stands in nearly every Latin name. */
const isSubstringCandidate = (query: string) => query.length > 1 || isChinese(query)

/**
 * Whether the query spells the beginning of the text as people type Chinese: each character by its whole
 * syllable or its first letter, and only the last syllable perhaps unfinished.
 */
export function matchesPinyinPrefix(text: string, query: string): boolean {
  if (!/^[\da-z]+$/.test(query)) return false
  const readings = [...text].map(readingsForCharacter)
  // How much of the query the characters so far may have used up.
  let reached = new Set([0])
  for (const ofCharacter of readings) {
    const next = new Set<number>()
    for (const position of reached) {
      const rest = query.slice(position)
      for (const reading of ofCharacter) {
        if (reading.startsWith(rest)) return true
        if (rest.startsWith(reading)) next.add(position + reading.length)
        else if (rest[0] === reading[0]) next.add(position + 1)
      }
    }
    reached = next
  }
  return false
}

function readingsForCharacter(character: string): readonly string[] {
  if (isChinese(character)) return MEDICATION_CHAR_READINGS.get(character) ?? []
  return [character.toLowerCase()]
}
