import { readRows } from '@/store/readable-rows'
import { isRecord } from '@/store/stored-json'

// Screens that open at every start show what the service sends. A member of another form than they know would break
// the app for good, so each answer is read here before anybody keeps it.

/** The members of an entry that somebody reads. Others are carried along as they are. */
export interface Members<Entry> {
  /** A number counts as a text that was written without quotes. */
  texts?: readonly (keyof Entry)[]
  /** Times, addresses and names of states: a number is none. */
  words?: readonly (keyof Entry)[]
  numbers?: readonly (keyof Entry)[]
  flags?: readonly (keyof Entry)[]
}

const NONE: readonly never[] = []

/** Gives the entry itself, with null for each member that says nothing. Fails for what is no entry at all. */
export function readEntry<Entry extends object>(received: unknown, members: Members<Entry>): Entry {
  if (!isRecord(received)) throw new Error('SERVICE_ENTRY_INVALID')
  const entry = received as Entry
  mend(entry, members.texts ?? NONE, 'string', readText)
  mend(entry, members.words ?? NONE, 'string', () => null)
  mend(entry, members.numbers ?? NONE, 'number', readNumber)
  mend(entry, members.flags ?? NONE, 'boolean', () => null)
  return entry
}

/** Thousands of lines are read at once, and nearly every member is what it should be. */
function mend<Entry extends object>(
  entry: Entry,
  names: readonly (keyof Entry)[],
  type: string,
  read: (value: unknown) => unknown,
) {
  for (const name of names) {
    const value: unknown = entry[name]
    if (value != null && typeof value !== type) Reflect.set(entry, name, read(value))
  }
}

/** The entries of a list, each read for itself: one that can't be read keeps nobody from the others. */
export function readEntries<Entry>(received: unknown, read: (entry: unknown) => Entry): Entry[] {
  if (!Array.isArray(received)) throw new Error('SERVICE_LIST_INVALID')
  return readRows(received, read)
}

/** Those of a list that are texts; undefined where there is no list. */
export function readTexts(received: unknown): string[] | undefined {
  if (!Array.isArray(received)) return undefined
  return received.flatMap((value) => (typeof value === 'string' ? value : (readText(value) ?? [])))
}

const readText = (value: unknown) => (typeof value === 'number' ? String(value) : null)

function readNumber(value: unknown) {
  const number = typeof value === 'string' && value.trim() ? Number(value) : null
  return Number.isFinite(number) ? number : null
}
