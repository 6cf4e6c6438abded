// The service joins what two phones wrote with this very file, so it imports nothing.

/** Where a sentence or a part of it ends. The commas of "37,5" and "37，5" end none. */
const ENDS = /((?:[。！？；…\n]|[，、](?!\d)|[.,;!?](?=\s|$))+\s*)/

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
  return mergeSentences([base, current, edited].map(splitNote) as Versions, '\n') || null
}

interface Part {
  text: string
  end: string
}

interface Sentence extends Part {
  /** Tells the sentences of one text apart. */
  name: string
}

type Versions = [base: Sentence[], current: Sentence[], edited: Sentence[]]

/** What had no end so far, and is followed by something now, gets the given one. */
function mergeSentences(versions: Versions, newEnd: string) {
  const sentences = mergeLists(
    ...versions,
    ({ name }) => name,
    (before, now, next) => (now.text === before?.text && now.end === before.end ? next : now),
  )
  const texts = sentences.map(({ text, end }, index) => {
    const isLast = index === sentences.length - 1
    return text + (end || (isLast ? '' : newEnd))
  })
  return texts.join('')
}

function splitNote(note: Note): Sentence[] {
  const counts = new Map<string, number>()
  return splitAt(ENDS, note ?? '').map(({ text, end }) => {
    const count = (counts.get(text) ?? 0) + 1
    counts.set(text, count)
    return { name: `${count} ${text}`, text, end }
  })
}

function splitAt(ends: RegExp, whole: string): Part[] {
  const pieces = whole.split(ends)
  const parts: Part[] = []
  for (let index = 0; index < pieces.length; index += 2) {
    const [text = '', end = ''] = pieces.slice(index, index + 2)
    if (text || end) parts.push({ text, end })
  }
  return parts
}

const ALLERGY_ENDS = /((?:[。！？!?；;、\n]|[，,](?!\d)|\.(?=\s|$))+\s*)/

/** Tells of the allergy before it: how it shows, how bad it is, or which kinds of a medicine it is about. */
const ABOUT_ALLERGY =
  /过敏|反应|疹|痒|肿|喘|吐|恶心|腹泻|发热|发烧|头[晕痛]|休克|困难|[阳阴]性|[禁慎]用|^(?:类|等|严重|[轻中重]度|口服|静脉|注射|药物|抗生素|制剂)/

/**
 * Many people part their allergies by nothing but spaces. One that is followed by another Chinese name, or by a long
 * Latin one after a Chinese one, does so. Others stand inside a name: "Penicillin V", "维生素 B1", "folic acid".
 */
function beginsAllergy(word: string, before: string) {
  if (/^[㐀-鿿]/.test(word)) return !ABOUT_ALLERGY.test(word)
  return /^[a-z]{4}/i.test(word) && /[㐀-鿿]$/.test(before)
}

function splitAllergies(list: Note): Sentence[] {
  const allergies: Sentence[] = []
  for (const { text, end } of splitAt(ALLERGY_ENDS, list ?? '')) {
    const parts: Part[] = []
    for (const word of splitAt(/(\s+)/, text)) {
      const last = parts.at(-1)
      if (!last || beginsAllergy(word.text, last.text)) parts.push(word)
      else Object.assign(last, { text: last.text + last.end + word.text, end: word.end })
    }
    const last = parts.at(-1)
    if (last) last.end += end
    for (const part of parts) {
      const name = nameOfAllergy(part.text)
      // Named twice, it means the same.
      if (!allergies.some((one) => one.name === name)) allergies.push({ ...part, name })
    }
  }
  return allergies
}

const nameOfAllergy = (text: string) =>
  text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/\s+|^对|过敏$/g, '')

/** Whether the list names every allergy that the other one names. */
export function namesAllergies(list: string, others: string) {
  const names = splitAllergies(list).map(({ name }) => name)
  return splitAllergies(others).every(({ name }) => names.includes(name))
}

/** The same for a list of allergies, in which each stands once. */
function mergeAllergies(base: Note, current: Note, edited: Note): Note {
  const versions = [base, current, edited].map(splitAllergies) as Versions
  return mergeSentences(versions, '、')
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
  if (isMap(current) && isMap(edited)) {
    const before = isMap(base) ? base : {}
    const members = Object.keys({ ...current, ...edited }).map((key) => [
      key,
      mergeValues(before[key], current[key], edited[key], key),
    ])
    return Object.fromEntries(members.filter(([, value]) => value !== undefined))
  }
  // What was only cut off counts as unchanged.
  if (isCutOff(edited, base, name)) return isCutOff(current, base, name) ? base : current
  if (isCutOff(current, base, name)) return edited
  if (isSame(edited, base) || isSame(edited, current)) return current
  if (isSame(current, base)) return edited
  if (isNamedList(current) && isNamedList(edited))
    return mergeLists(isNamedList(base) ? base : [], current, edited, nameOf, mergeValues)
  const merge = TEXTS_IN_JSON.get(name)
  if (merge && typeof current === 'string' && typeof edited === 'string')
    return merge(typeof base === 'string' ? base : null, current, edited) ?? ''
  return edited === undefined ? current : edited
}

/** Earlier versions cut these texts when they read them, and sent them on so. Nobody has removed what is missing. */
const LONGEST_IN_EARLIER_VERSIONS = new Map([
  ['notes', 500],
  ['drugAllergies', 240],
])

function isCutOff(text: unknown, base: unknown, name: string) {
  const longest = LONGEST_IN_EARLIER_VERSIONS.get(name)
  if (!longest || typeof base !== 'string' || base.length <= longest) return false
  return text === base.slice(0, longest) || text === base.slice(0, longest).trim()
}

/** Texts inside JSON values that people write as they write notes. */
const TEXTS_IN_JSON = new Map([
  ['notes', mergeNotes],
  ['valueRaw', mergeNotes],
  ['drugAllergies', mergeAllergies],
])

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

const isMap = (value: unknown): value is JsonMap =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const nameOf = (member: unknown) => (isMap(member) ? (member.id ?? member.canonicalName) : null)

const isNamedList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.every((member) => nameOf(member) != null)

/** Whether words were written into a passage since: they stay, although somebody has deleted it as it was before. */
const isRewritten = (before: unknown, now: unknown) =>
  isMap(before) && isMap(now) && before.valueRaw !== now.valueRaw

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
  const isDeleted = (member: Member) =>
    before.has(nameOf(member)) && !isRewritten(before.get(nameOf(member)), member)
  const merged = current.flatMap((member) => {
    const name = nameOf(member)
    const changed = next.get(name)
    if (changed !== undefined) return [merge(before.get(name), member, changed)]
    return isDeleted(member) ? [] : [member]
  })
  let place = 0
  for (const member of edited) {
    const name = nameOf(member)
    const index = merged.findIndex((one) => nameOf(one) === name)
    if (index >= 0) place = index + 1
    if (index >= 0 || isDeleted(member)) continue
    while (place < merged.length && !before.has(nameOf(merged[place]!))) place += 1
    merged.splice(place, 0, member)
    place += 1
  }
  return merged
}
