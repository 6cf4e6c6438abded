/*
 * Makes up what she notes of body signals, both the scales she defined herself and the built-in
 * ones she switched on. Some functions give the rows that define or switch on signals; others turn
 * the illness activity and prednisone dose of a day into values. Her own signals are returned for
 * the check-in of that day, while the built-in ones become entry rows. All scales pass through
 * chooseLevel, and the caller's random source is used in sequence, so one more draw shifts all
 * that follow it.
 */
import type { SampleRow } from '@/dev-seed/sample-rows'
import {
  type Activity,
  activityOn,
  type LifeCourse,
  startOfMonth,
} from '@/dev-seed/ten-years/life-course'
import { takesOn } from '@/dev-seed/ten-years/medicines'
import { type Random, seededRandom } from '@/dev-seed/ten-years/seeded-random'

/** Levels of her own, from mild to severe. */
const OWN_SIGNALS = [
  {
    id: 'ten-years-signal-stiffness',
    name: '晨僵',
    labels: ['没有', '十分钟内', '半小时内', '超过半小时'],
    /** Until she found better words for them. */
    earlierLabels: ['没出现', '偶尔', '频繁', '持续发作'],
    renamedMonth: 5,
    startMonth: 0.6,
    chance: 0.55,
    // May pass 1, as 0.9 gives 1.035; chooseLevel brings it back to the last level.
    strength: ({ joints }: Activity) => joints * 1.15,
  },
  {
    id: 'ten-years-signal-swelling',
    name: '脚踝浮肿',
    labels: ['没有', '袜子有印', '按下去有坑'],
    startMonth: 28.6,
    chance: 0.5,
    strength: ({ kidney }: Activity) => kidney * 1.1,
  },
  {
    id: 'ten-years-signal-palpitations',
    name: '心慌',
    labels: ['没有', '有'],
    startMonth: 28.8,
    endMonth: 37,
    chance: 0.3,
    // With two levels the upper one begins at a strength of 0.5, which is 45 mg a day before the
    // random part is added.
    strength: (_: Activity, prednisone: number) => prednisone / 90,
  },
]

/**
 * Stored numbers are one above the index: level 0, where nothing was there, is "level_1".
 */
const levelValue = (level: number) => `level_${level + 1}`

/** The strength from 0 to 1 as one of the levels, of which the first means that nothing was there. */
function chooseLevel(strength: number, count: number, random: Random) {
  // With four levels a strength of 0.4 gives 1.2 and so level 1, before the random part. That part
  // can push the result past either end, hence the limits below.
  const level = Math.round((strength + random.around(0.12)) * (count - 1))
  return Math.min(count - 1, Math.max(0, level))
}

export function ownSignalRows({ dateOf }: LifeCourse): SampleRow[] {
  // The options hold today's labels only; what a level was called earlier is kept with the
  // check-ins. The last update is the renaming, else the end, else the start, so stiffness is
  // created in month 0.6 and updated in month 5.
  return OWN_SIGNALS.map(({ startMonth, renamedMonth, endMonth, ...signal }, position) => ({
    id: signal.id,
    name: signal.name,
    kind: 'scale',
    options: JSON.stringify(
      signal.labels.map((label, level) => ({ value: levelValue(level), label })),
    ),
    is_active: endMonth === undefined ? 1 : 0,
    sort_order: position,
    created_at: `${dateOf(startOfMonth(startMonth))}T12:00:00.000Z`,
    updated_at: `${dateOf(startOfMonth(renamedMonth ?? endMonth ?? startMonth))}T12:00:00.000Z`,
  }))
}

/** What the check-in of a day says of her own signals, and what the levels meant that were renamed since. */
export function tellOwnSignals(life: LifeCourse, day: number, random: Random) {
  const custom: Record<string, string> = {}
  const customSignalSnapshots: Record<string, object> = {}
  for (const signal of OWN_SIGNALS) {
    const { id, labels, earlierLabels, startMonth, endMonth = Infinity, renamedMonth = 0 } = signal
    // Without an end month the limit is Infinity, which no day passes. The first day of the end
    // month still counts.
    if (day < startOfMonth(startMonth) || day > startOfMonth(endMonth)) continue
    // A day without an answer leaves the signal out, which differs from answering that nothing was
    // there.
    if (!random.chance(signal.chance)) continue
    const strength = signal.strength(activityOn(day), life.prednisoneOn(day))
    const level = chooseLevel(strength, labels.length, random)
    const value = levelValue(level)
    custom[id] = value
    if (earlierLabels && day < startOfMonth(renamedMonth)) {
      // All of them have four levels, whose colours are numbered alike.
      customSignalSnapshots[id] = { value, label: earlierLabels[level], heatLevel: level + 1 }
    }
  }
  // Spreading false adds nothing, so an empty group is missing from the symptoms instead of being
  // stored as an empty object.
  return {
    ...(Object.keys(custom).length > 0 && { custom }),
    ...(Object.keys(customSignalSnapshots).length > 0 && { customSignalSnapshots }),
  }
}

/** The built-in signals that she has switched on, at their places in the app's list. */
const CHOSEN_PRESETS = [
  { id: 'raynaud', position: 0 },
  { id: 'hair_loss', position: 3 },
  { id: 'sun_discomfort', position: 4 },
  { id: 'brain_fog', position: 6 },
  { id: 'dryness', position: 13, fieldKeys: ['eyes', 'mouth'] },
  { id: 'blood_pressure', position: 17, fieldKeys: ['systolic', 'diastolic', 'pulse'] },
  { id: 'weight', position: 18, fieldKeys: ['weight'], weightUnit: 'jin' },
]

/**
 * JSON.stringify drops an undefined weightUnit, so only the weight signal carries one.
 */
export function signalPreferenceRows({ dateOf }: LifeCourse): SampleRow[] {
  const savedAt = `${dateOf(startOfMonth(1.1))}T12:20:00.000Z`
  return CHOSEN_PRESETS.map(({ id, position, fieldKeys = [], weightUnit }) => ({
    signal_id: id,
    is_active: 1,
    config_json: JSON.stringify({ fieldKeys, noteEnabled: false, weightUnit }),
    sort_order: position,
    created_at: savedAt,
    updated_at: savedAt,
  }))
}

/** Weight, blood pressure and what else she notes of the built-in signals. */
export function signalEntryRows(life: LifeCourse): SampleRow[] {
  const random = seededRandom('signals')
  const rows: SampleRow[] = []
  for (const day of life.diaryDays) {
    // Entries begin on the day the signals are switched on, and at 12:45 instead of 12:20, so none
    // is older than its preference.
    if (day < startOfMonth(1.1)) continue
    const date = life.dateOf(day)
    for (const [signalId, value] of noticeSignals(life, day, random)) {
      // The id is made of date and signal, which holds as long as noticeSignals gives each signal
      // at most once a day.
      rows.push({
        id: `ten-years-${date}-${signalId}`,
        date,
        signal_id: signalId,
        kind: value.kind,
        value_json: JSON.stringify(value),
        created_at: `${date}T12:45:00.000Z`,
        updated_at: `${date}T12:45:00.000Z`,
      })
    }
  }
  return rows
}

type EntryValue =
  | { kind: 'scale'; value: string }
  | { kind: 'multi'; values: string[] }
  | { kind: 'numeric'; values: Record<string, number> }

function noticeSignals(life: LifeCourse, day: number, random: Random) {
  const { kidney, skin, overall } = activityOn(day)
  const month = life.monthOfYear(day)
  const isCold = month <= 3 || month >= 11
  const entries: [signalId: string, value: EntryValue][] = []
  // The chance decides whether she notes the signal at all, the strength how severe it is.
  const noteLevel = (signalId: string, chance: number, strength: number) => {
    if (!random.chance(chance)) return
    const value = levelValue(chooseLevel(strength, 4, random))
    entries.push([signalId, { kind: 'scale', value }])
  }
  noteLevel('raynaud', isCold ? 0.45 : 0.04, isCold ? 0.3 + overall * 0.4 : 0)
  noteLevel('hair_loss', overall > 0.25 ? 0.3 : 0.05, overall * 1.1)
  noteLevel('sun_discomfort', month >= 5 && month <= 9 ? 0.2 : 0.02, 0.1 + skin * 0.8)
  noteLevel('brain_fog', overall > 0.25 ? 0.3 : 0.06, overall * 0.7)

  if (random.chance(0.08)) {
    // Both draws can fail; the entry is then kept with an empty list.
    const values = [
      ...(random.chance(0.45 + overall * 0.4) ? ['eyes'] : []),
      ...(random.chance(0.3 + overall * 0.4) ? ['mouth'] : []),
    ]
    entries.push(['dryness', { kind: 'multi', values }])
  }
  if (random.chance(takesOn(life, 'irbesartan', day) || kidney > 0.2 ? 0.4 : 0.06)) {
    const treated = takesOn(life, 'irbesartan', day) ? 5 : 0
    // With kidney activity 0.5, 30 mg of prednisone and no irbesartan this is 113 + 12 + 4.2 =
    // 129.2 before the random part. The diastolic value is derived from it, here 82, so the two
    // move together.
    const systolic = 113 + 24 * kidney + 0.14 * life.prednisoneOn(day) - treated + random.around(5)
    const values = {
      systolic: Math.round(systolic),
      diastolic: Math.round(systolic * 0.63 + 1 + random.around(3)),
      pulse: Math.round(73 + 8 * overall + 0.15 * life.prednisoneOn(day) + random.around(5)),
    }
    entries.push(['blood_pressure', { kind: 'numeric', values }])
  }
  // On Sunday mornings she steps on the scales, which show tenths of half a kilogram.
  if (life.weekdayOf(day) === 6 && random.chance(0.85)) {
    // The dose of thirty days earlier counts, so weight follows prednisone with a month's delay.
    const kilograms =
      53.6 +
      0.11 * life.prednisoneOn(day - 30) +
      2.6 * kidney +
      (day / 365) * 0.12 +
      random.around(0.35)
    // Steps of 0.05 kg are steps of 0.1 jin: 56.37 kg becomes 56.35, which is 112.7 jin.
    const weight = Math.round(kilograms * 20) / 20
    entries.push(['weight', { kind: 'numeric', values: { weight } }])
  }
  return entries
}
