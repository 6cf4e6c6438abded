import { normalizeUserMetricText } from '@/indicators/user-metric-text'

/** What laboratories write for one and the same, each with its other spellings. */
const SPELLINGS = Object.entries({
  g: 'gm gms gram grams 克',
  ug: 'mcg',
  uiu: 'mciu',
  ul: 'mcl 微升',
  ml: '毫升',
  umol: 'mcmol micromol',
  u: 'unit units',
  l: 'liter litre 升',
  dl: '100ml 分升',
  s: 'sec secs second seconds 秒',
  min: 'minute minutes 分 分钟 分鐘',
  h: 'hr hrs hour hours 1h 1hr 1hour 1sthr 60min 小时 小時',
  '24h': '24hr 24hrs 24hour 24hours 24小时 24小時 d day 日 天',
  hpf: 'hp 高倍视野 高倍視野',
  lpf: 'lp 低倍视野 低倍視野',
  '': 'cell cells count # 个 個',
})
const SPELLED_SAME = new Map(
  SPELLINGS.flatMap(([part, others]) => others.split(' ').map((other) => [other, part])),
)

const POWER_WORDS: Record<string, number> = {
  k: 3,
  thou: 3,
  thous: 3,
  thousand: 3,
  千: 3,
  万: 4,
  萬: 4,
  m: 6,
  mil: 6,
  mill: 6,
  million: 6,
  百万: 6,
  百萬: 6,
}
/** In powers of ten of one in a litre. */
const VOLUMES: Record<string, number> = { l: 0, ml: 3, ul: 6, mm3: 6, cumm: 6 }

const POWER_OF_TEN = /^(?:[*×x]?10(?:\.?e|\*\*|[\^ˆ˄*x(]*)|e)\+?0?([1-9]\d?)\)?(?=\D)/

const known = new Map<string, string | null>()

/**
 * The form in which two units are compared where values are drawn and converted. It may change with any
 * version of the app, so it is never stored: keys are made of `unitKey` and `normalizeUserMetricUnit`.
 */
export function comparableUnit(unit: string | null | undefined): string | null {
  if (!unit) return null
  const form = known.get(unit) ?? readUnit(unit)
  known.set(unit, form)
  return form
}

export function isSameUnit(one: string | null | undefined, other: string | null | undefined) {
  return comparableUnit(one) === comparableUnit(other)
}

/** Whether a value printed in one unit has to be converted to stand in the other; not where one isn't known. */
export function areUnitsApart(one: string | null | undefined, other: string | null | undefined) {
  const units = [comparableUnit(one), comparableUnit(other)]
  return !units.includes(null) && units[0] !== units[1]
}

function readUnit(unit: string) {
  const text = normalizeUserMetricText(unit)
    .replace(/[μµ]/g, 'u')
    .replace(/(?<=m)[\^*](?=[23])/g, '')
    // "mL/(min·1.73m²)" is the rate of a body of that surface.
    .replace(/\/\(?min\D*1\.73(?:m2)?\)?/, '/min/1.73m2')
    // "mg/g·Cr" names the creatinine that every ratio in urine is to.
    .replace(/(?<=\/(?:m?g|gm|mmol))\W?(?:cr[a-z]*|肌酐)\)?$/, '')
    .replace('(feu)', 'feu')
    .replace(/(?<=\D)\.$/, '')
  return readCount(text) ?? (text.split('/').map(readPart).join('/') || null)
}

function readPart(part: string) {
  return SPELLED_SAME.get(part) ?? part
}

/** Reads "10*9/L", "10³/µL", "K/µL" and "cells/mm³", which all count something in a volume. */
function readCount(text: string) {
  const [amount = '', volume = '', ...others] = text
    .replace(/^1(0{3,5})(?=\D)/, (_, zeros: string) => `10^${zeros.length}`)
    .split('/')
  const ofVolume = VOLUMES[readPart(volume)]
  if (ofVolume === undefined || others.length > 0) return null

  const [power = '', digits] = POWER_OF_TEN.exec(`${amount}/`) ?? []
  const counted = amount.slice(power.length)
  const ofAmount = digits ? Number(digits) : (POWER_WORDS[counted] ?? 0)
  const isCount = readPart(counted) === '' || (!digits && ofAmount > 0)
  return isCount ? `10^${ofAmount + ofVolume}/l` : null
}
