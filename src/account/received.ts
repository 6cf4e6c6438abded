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

/** Gives the entry itself, with null for each member that says nothing. Fails for what is no entry at all. */
export function readEntry<Entry extends object>(
  received: unknown,
  { texts = [], words = [], numbers = [], flags = [] }: Members<Entry>,
): Entry {
  if (!isRecord(received)) throw new Error('SERVICE_ENTRY_INVALID')
  const entry = received as Record<keyof Entry, unknown>
  function readMembers(names: readonly (keyof Entry)[], read: (value: unknown) => unknown) {
    for (const name of names) if (entry[name] != null) entry[name] = read(entry[name])
  }
  readMembers(texts, readText)
  readMembers(words, (value) => (typeof value === 'string' ? value : null))
  readMembers(numbers, readNumber)
  readMembers(flags, (value) => (typeof value === 'boolean' ? value : null))
  return entry as Entry
}

/** The entries of a list, each read for itself: one that can't be read keeps nobody from the others. */
export function readEntries<Entry>(received: unknown, read: (entry: unknown) => Entry): Entry[] {
  if (!Array.isArray(received)) throw new Error('SERVICE_LIST_INVALID')
  return readRows(received, read)
}

/** Those of a list that are texts; undefined where there is no list. */
export function readTexts(received: unknown): string[] | undefined {
  return Array.isArray(received) ? received.flatMap((value) => readText(value) ?? []) : undefined
}

function readText(value: unknown) {
  if (typeof value === 'number') return String(value)
  return typeof value === 'string' ? value : null
}

function readNumber(value: unknown) {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return Number.isFinite(number) ? number : null
}
