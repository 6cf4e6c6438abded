import { deviceLocales } from '@/platform/device-locale'
import { page } from '@/platform/page'
import { sections } from '@/ui/texts/sections'
import { loadTraditional, toTraditional } from '@/ui/to-traditional'

export type AppLanguage = 'zh-Hans' | 'zh-Hant' | 'en'

type Sections = typeof sections
/** Every known key, such as "common.retry". */
export type TextKey = {
  [S in keyof Sections]: `${S}.${Extract<keyof Sections[S], string>}`
}[keyof Sections]

/** A key written out must be a known one; a key put together from data may be any text. */
type KeyOrBuilt<K extends string> = K extends TextKey ? K : {} extends Record<K, 1> ? K : TextKey

export type TextValues = Readonly<Record<string, string | number>>

const TRADITIONAL_WAIT_MS = 10_000

let language: string = 'zh-Hans'
let texts = textsOf(language)

/**
 * Settles the language for this run, by the region of the device. To be awaited before the first
 * screen, and before any text is read: what was read earlier stays in Simplified Chinese.
 */
export async function prepareLanguage(): Promise<void> {
  const wanted = deviceLanguage()
  if (wanted === 'zh-Hant') {
    const tooLate = new Promise<false>((resolve) => {
      setTimeout(() => resolve(false), TRADITIONAL_WAIT_MS)
    })
    if (!(await Promise.race([loadTraditional(), tooLate]))) return selectLanguage('zh-Hans')
  }
  selectLanguage(wanted)
}

/** For "zh-Hant", `loadTraditional` must have run before. */
export function setLanguageForTests(code: string) {
  selectLanguage(code)
}

function selectLanguage(code: string) {
  language = code
  texts = textsOf(code)
  page.setLanguage(code)
}

function textsOf(code: string): ReadonlyMap<string, string> {
  const column = code === 'en' ? 1 : 0
  const entries = Object.entries(sections).flatMap(([section, pairs]) =>
    Object.entries<readonly [string, string]>(pairs).map(
      ([key, pair]) => [`${section}.${key}`, pair[column]] as const,
    ),
  )
  return new Map(code === 'zh-Hant' ? toTraditional(entries) : entries)
}

/**
 * The text of a key in the language of the app, with `{{name}}` and `%{name}` filled from the
 * values. A key that no table holds comes back itself.
 */
export function t<const K extends string>(key: KeyOrBuilt<K>, values?: TextValues): string {
  const text = texts.get(key)
  if (text === undefined) return key
  return values ? fill(text, values) : text
}

/** Texts under names of their own, each read when it is asked for: files load before the language is settled. */
export function textsByName<Name extends string>(
  keys: Readonly<Record<Name, TextKey>>,
): Readonly<Record<Name, string>> {
  const texts = {} as Record<Name, string>
  for (const name of Object.keys(keys) as Name[])
    Object.defineProperty(texts, name, { enumerable: true, get: () => t<TextKey>(keys[name]) })
  return texts
}

const splitTexts = new Map<string, string[]>()

/** Split, not replaced: a value may hold braces or "$&" of its own, and it is ten times faster. */
export function fill(text: string, values: TextValues): string {
  let pieces = splitTexts.get(text)
  if (!pieces) {
    pieces = text.split(/[{%]\{(\w+)\}\}?/)
    splitTexts.set(text, pieces)
  }
  return pieces.map((piece, i) => (i % 2 === 0 ? piece : (values[piece] ?? ''))).join('')
}

export function getAppLanguage(): AppLanguage {
  return language === 'zh-Hans' || language === 'zh-Hant' || language === 'en'
    ? language
    : deviceLanguage()
}

export function isEnglish(): boolean {
  return getAppLanguage() === 'en'
}

function deviceLanguage(): AppLanguage {
  const [first] = deviceLocales.list()
  return resolveLanguage(first?.languageCode, first?.regionCode)
}

/** The region alone decides: a phone set to English is shown Simplified Chinese. */
export function resolveLanguage(
  _languageCode: string | null | undefined,
  regionCode: string | null | undefined,
): 'zh-Hans' | 'zh-Hant' {
  return ['HK', 'MO', 'TW'].includes(normalizeRegion(regionCode)) ? 'zh-Hant' : 'zh-Hans'
}

export function shouldShowChinaAppFilingForRegion(regionCode: string | null | undefined): boolean {
  return normalizeRegion(regionCode) === 'CN'
}

export function shouldShowChinaAppFiling(): boolean {
  return shouldShowChinaAppFilingForRegion(deviceLocales.list()[0]?.regionCode)
}

function normalizeRegion(regionCode: string | null | undefined): string {
  return regionCode?.trim().toUpperCase() ?? ''
}

export function getLocaleTag(): string {
  return getLocaleTagForLanguage(getAppLanguage())
}

export function getLocaleTagForLanguage(code: string): string {
  if (code === 'en') return 'en-US'
  return code === 'zh-Hant' ? 'zh-HK' : 'zh-CN'
}

export type DateFields = Pick<
  Intl.DateTimeFormatOptions,
  'year' | 'month' | 'day' | 'weekday' | 'hour' | 'minute' | 'second' | 'hour12'
>

const dateFormatters = new Map<string, Intl.DateTimeFormat>()

/** A moment in local time, in the way of the language. A date without a time is that calendar date everywhere. */
export function formatDate(
  value: Date | number | string | null | undefined,
  fields: DateFields = { year: 'numeric', month: 'short', day: 'numeric' },
): string {
  const date = readDate(value)
  if (!date) return t('common.unknown')
  // Formatters are dear to make and keep the time zone they were made in, which a journey changes.
  // So they are kept in UTC and handed the local clock time.
  return dateFormatter(fields).format(date.getTime() - date.getTimezoneOffset() * 60_000)
}

function readDate(value: Date | number | string | null | undefined): Date | null {
  if (value == null) return null
  const date = typeof value === 'string' ? readDateText(value) : new Date(value)
  return date && !Number.isNaN(date.getTime()) ? date : null
}

/**
 * The day is read by hand: browsers make a date of nearly any text that ends in a number, the phone's engine
 * makes 1 January of a 13th month, and both take a date without a time for midnight in Greenwich.
 */
function readDateText(text: string): Date | null {
  const parts = /^(\d{4})(?:-(\d{1,2}))?(?:-(\d{1,2}))?([T ]|$)/.exec(text)
  if (!parts) return null
  const [, year, month = '1', day = '1', time] = parts
  const date = new Date(Number(year), Number(month) - 1, Number(day))
  if (date.getMonth() !== Number(month) - 1) return null
  return time ? new Date(text) : date
}

function dateFormatter(fields: DateFields): Intl.DateTimeFormat {
  const tag = getLocaleTag()
  const id = tag + JSON.stringify(fields)
  let formatter = dateFormatters.get(id)
  if (!formatter) {
    const { hour12, ...others } = fields
    // `hour12: false` alone writes midnight as 24:00 where the region counts to twelve.
    const clock = hour12 === false ? { hourCycle: 'h23' as const } : { hour12 }
    formatter = new Intl.DateTimeFormat(tag, { ...others, ...clock, timeZone: 'UTC' })
    dateFormatters.set(id, formatter)
  }
  return formatter
}

export function formatNumber(value: number, options?: Intl.NumberFormatOptions): string {
  return new Intl.NumberFormat(getLocaleTag(), options).format(value)
}
