// The service joins what two phones wrote with this very file, so it imports nothing.

/** Where a sentence or a part of it ends. The commas of "37,5" and "37，5" end none. */
const ENDS = /((?:[。！？；…\n]|[，、](?!\d)|[.,;!?](?=\s|$))+\s*)/

/** Texts inside JSON values that people write as they write notes. */
const NOTES_IN_JSON = ['notes', 'drugAllergies', 'valueRaw']

type Note = string | null

/**
 * A note that was changed in two places since the base. What was added to it in either place stands in it, what was
 * removed is gone, and a sentence that both changed stands there twice: nobody wrote a mixture of the two.
 */
export function mergeNotes(base: Note, current: Note, edited: Note): Note {
  if (edited === base || edited === current) return current
  if (current === base) return edited
  if (!base && current && edited) {
    // One phone went on with what the other had already, without a word of what it was.
    if (edited.startsWith(current)) return edited
    if (current.startsWith(edited)) return current
  }
  const sentences = mergeLists(
    splitNote(base),
    splitNote(current),
    splitNote(edited),
    ({ name }) => name,
    (before, now, next) => (now.end === before?.end ? next : now),
  )
  const text = sentences.map(({ text, end }, index) => {
    const isLast = index === sentences.length - 1
    return text + (end || (isLast ? '' : '\n'))
  })
  return text.join('') || null
}

interface Sentence {
  /** Tells equal sentences of one note apart. */
  name: string
  text: string
  end: string
}

function splitNote(note: Note): Sentence[] {
  const pieces = (note ?? '').split(ENDS)
  const counts = new Map<string, number>()
  const sentences: Sentence[] = []
  for (let index = 0; index < pieces.length; index += 2) {
    const [text = '', end = ''] = pieces.slice(index, index + 2)
    if (!text && !end) continue
    const count = (counts.get(text) ?? 0) + 1
    counts.set(text, count)
    sentences.push({ name: `${count} ${text}`, text, end })
  }
  return sentences
}

/** The same for a JSON value, member by member. Members of a list are told by their ids. */
export function mergeJson(base: Note, current: Note, edited: Note): Note {
  try {
    const [from, now, to] = [base, current, edited].map((text) => JSON.parse(text ?? 'null'))
    return JSON.stringify(mergeValues(from, now, to))
  } catch {
    return edited
  }
}

/** The same for a list of plain values. */
export const mergeMembers = (
  base: readonly unknown[],
  current: readonly unknown[],
  edited: readonly unknown[],
) =>
  mergeLists(
    base,
    current,
    edited,
    (member) => member,
    (_, now) => now,
  )

type JsonMap = Record<string, unknown>

function mergeValues(base: unknown, current: unknown, edited: unknown, name = ''): unknown {
  if (isSame(edited, base) || isSame(edited, current)) return current
  if (isSame(current, base)) return edited
  if (isMap(current) && isMap(edited)) {
    const before = isMap(base) ? base : {}
    const members = Object.keys({ ...current, ...edited }).map((key) => [
      key,
      mergeValues(before[key], current[key], edited[key], key),
    ])
    return Object.fromEntries(members.filter(([, value]) => value !== undefined))
  }
  if (isNamedList(current) && isNamedList(edited))
    return mergeLists(isNamedList(base) ? base : [], current, edited, nameOf, mergeValues)
  if (NOTES_IN_JSON.includes(name) && typeof current === 'string' && typeof edited === 'string')
    return mergeNotes(typeof base === 'string' ? base : null, current, edited) ?? ''
  return edited === undefined ? current : edited
}

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

const isMap = (value: unknown): value is JsonMap =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const nameOf = (member: unknown) => (isMap(member) ? (member.id ?? member.canonicalName) : null)

const isNamedList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.every((member) => nameOf(member) != null)

/** Keeps the order of the current list. What was added to the other one comes after what it follows there. */
function mergeLists<Member>(
  base: readonly Member[],
  current: readonly Member[],
  edited: readonly Member[],
  nameOf: (member: Member) => unknown,
  merge: (before: Member | undefined, now: Member, next: Member) => Member,
): Member[] {
  const byName = (list: readonly Member[]) => new Map(list.map((one) => [nameOf(one), one]))
  const [before, next] = [byName(base), byName(edited)]
  const merged = current.flatMap((member) => {
    const name = nameOf(member)
    const changed = next.get(name)
    if (changed !== undefined) return [merge(before.get(name), member, changed)]
    return before.has(name) ? [] : [member]
  })
  let place = 0
  for (const member of edited) {
    const name = nameOf(member)
    const index = merged.findIndex((one) => nameOf(one) === name)
    if (index >= 0) place = index + 1
    if (index >= 0 || before.has(name)) continue
    while (place < merged.length && !before.has(nameOf(merged[place]!))) place += 1
    merged.splice(place, 0, member)
    place += 1
  }
  return merged
}
