/*
 * Writes one check-in for each diary day, with the doses taken, her answers, side effects, her own
 * signals and sometimes a note. Each part leans on those before it: only a medicine taken that day
 * can cause a side effect, and feelings and missed doses suggest what the note is about. The
 * strain, the notebook and a single random source are carried from day to day. Days must therefore
 * run in order, and an added or moved draw changes everything after it.
 */
import type { SampleRow } from '@/dev-seed/sample-rows'
import { tellOwnSignals } from '@/dev-seed/ten-years/body-signals'
import {
  DIARY_NOTES,
  type DiaryTopic,
  INFECTION_NOTES,
  INJECTION_SITES,
} from '@/dev-seed/ten-years/diary-notes'
import {
  activityOn,
  infectionOn,
  INFECTIONS,
  type LifeCourse,
  startOfMonth,
} from '@/dev-seed/ten-years/life-course'
import {
  medicineId,
  type MedicineKey,
  nameOfMedicine,
  planDoses,
  type PlannedDoses,
} from '@/dev-seed/ten-years/medicines'
import { type Random, seededRandom, shuffle } from '@/dev-seed/ten-years/seeded-random'

export function checkInRows(life: LifeCourse): SampleRow[] {
  const random = seededRandom('check-ins')
  const writeNote = keepNotebook(life, random)
  const rows: SampleRow[] = []
  /** Good and bad days come in rows. */
  let strain = 0
  for (const day of life.diaryDays) {
    // Three quarters of yesterday's strain remain: 0.08 fades to 0.06 and then 0.045, unless the
    // new random part works against it.
    strain = strain * 0.75 + random.around(0.07)
    const date = life.dateOf(day)
    const doses = planDoses(life, day).map((planned) => takeDoses(planned, random))
    const feelings = feel(life, day, strain, random)
    const note = writeNote(day, feelings, doses)
    // Lies between 10 and 59, so the time has two digits without padding.
    const minute = 10 + Math.floor(random.fraction() * 50)
    const savedAt = `${date}T13:${minute}:00.000Z`
    rows.push({
      id: `ten-years-${date}`,
      date,
      medications: JSON.stringify(doses),
      symptoms: JSON.stringify({
        ...feelings,
        ...feelSideEffects(day, doses, random),
        ...tellOwnSignals(life, day, random),
      }),
      note,
      created_at: savedAt,
      updated_at: savedAt,
    })
  }
  return rows
}

type TakenDoses = ReturnType<typeof takeDoses>

/**
 * Slots are positions in times and amounts, and a slot with amount 0 is not planned. For amounts
 * [1, 0, 2] with the last one missed, planned is [0, 2] and taken is [0], which makes 3 planned
 * pills, 1 taken and 2 doses a day.
 */
function takeDoses(
  { key, name, unit, times, amounts, pillsPerTime }: PlannedDoses,
  random: Random,
) {
  const planned = [...amounts.keys()].filter((slot) => amounts[slot]! > 0)
  // Times compare as text, which needs the form HH:MM with a leading zero. Doses after noon are
  // missed in 4.5 of 100 cases, earlier ones in 1.5.
  const taken = planned.filter((slot) => random.chance(times[slot]! > '12:00' ? 0.955 : 0.985))
  const total = (slots: number[]) => slots.reduce((sum, slot) => sum + amounts[slot]!, 0)
  // An injection that was missed has no site, and none is drawn for it.
  const isInjection = unit === '支' && taken.length > 0
  return {
    medicationId: medicineId(key),
    name,
    times,
    unit,
    doseAmounts: amounts,
    plannedPills: total(planned),
    dosesPerDay: planned.length,
    pillsPerTime,
    takenDoseIndices: taken,
    takenDoses: taken.length,
    takenPills: total(taken),
    ...(isInjection && { doseNotes: { 0: random.pick(INJECTION_SITES) } }),
  }
}

/** The word for a strength from 0 to 1, given where each word but the first begins. */
function word<Word extends string>(
  strength: number,
  beginnings: readonly number[],
  words: readonly Word[],
) {
  // Counts the beginnings already reached: 0.4 against [0.1, 0.33, 0.6] reaches two and gives the
  // third word. There must be one word more than beginnings.
  return words[beginnings.filter((beginning) => strength >= beginning).length]!
}

const ENERGIES = ['good', 'slightly_tired', 'quite_tired', 'need_rest'] as const
const NIGHTS = ['restful', 'okay', 'restless', 'poor'] as const
const DISCOMFORTS = ['none', 'mild', 'moderate', 'obvious'] as const

type Feelings = ReturnType<typeof feel>

/** What she answers of the check-in's questions: not all of them on each day. */
function feel(life: LifeCourse, day: number, strain: number, random: Random) {
  const { kidney, joints, skin, overall } = activityOn(day)
  const infection = infectionOn(day)
  const prednisone = life.prednisoneOn(day)
  // An infection alone lifts this to 0.4 and so to "quite_tired"; strain moves it either way.
  const weariness = overall * 0.75 + (infection ? 0.4 : 0) + strain
  // Prednisone weighs most here: 40 mg gives 0.44, which is a "restless" night even when the
  // illness is quiet.
  const restlessness = prednisone * 0.011 + overall * 0.25 + (infection ? 0.2 : 0) + strain
  const sadness = weariness * 0.7 + restlessness * 0.3 + random.around(0.1)
  const answers = {
    mood: word(sadness, [0.03, 0.3], ['happy', 'calm', random.chance(0.65) ? 'low' : 'edgy']),
    fatigue: word(weariness, [0.1, 0.33, 0.6], ENERGIES),
    sleep: word(restlessness, [0.07, 0.27, 0.52], NIGHTS),
    jointDiscomfort: word(joints + strain, [0.15, 0.38, 0.68], DISCOMFORTS),
    rash: skin + strain / 2 > 0.27,
    mouthUlcer: skin + strain / 2 > 0.5 && random.chance(0.35),
    foamyOrBloodyUrine: kidney + strain / 4 > 0.24 || infection?.kind === 'bladder',
  }
  // Mood and fatigue are skipped on 6 of 100 days, the other questions on 22. A skipped question
  // has no key at all, so readers must expect undefined.
  const answered = Object.entries(answers).filter(
    ([question]) => !random.chance(question === 'mood' || question === 'fatigue' ? 0.06 : 0.22),
  )
  // Fever is added after the skipping, so each check-in answers it.
  return { ...(Object.fromEntries(answered) as Partial<typeof answers>), ...haveFever(day, random) }
}

/**
 * A chest infection starts at 36.9 + 1.7 = 38.6, a high fever, and loses 0.2 a day: 38.0 on day 3
 * is a low one, and by day 7 it would be normal, all before the random part. Fever is limited to
 * the first half of an infection, and a stomach illness brings none.
 */
function haveFever(day: number, random: Random) {
  const infection = infectionOn(day)
  const daysIll = infection ? day - startOfMonth(infection.month) : Infinity
  const isIll =
    infection !== undefined && infection.kind !== 'stomach' && daysIll < infection.days / 2
  // The long illness began with a fever that the first tablets ended.
  const rise = isIll ? (infection.kind === 'chest' ? 1.7 : 0.9) - daysIll * 0.2 : day < 3 ? 0.8 : 0
  const temperature = 36.9 + rise + (rise > 0 ? random.around(0.2) : 0)
  // Below 37.3 no temperature is stored, only the word.
  if (temperature < 37.3) return { fever: 'normal' as const }
  return {
    fever: temperature < 38.1 ? ('low_fever' as const) : ('high_fever' as const),
    temperatureCelsius: Number(temperature.toFixed(1)),
  }
}

/** By the months in which they come up. */
// oxfmt-ignore
const SIDE_EFFECTS: [medicine: MedicineKey, effect: string, from: number, until: number, chance: number][] = [
  ['hydroxychloroquine', '恶心', 0.5, 1.6, 0.18],
  ['prednisone', '食欲增加', 0.5, 3, 0.16],
  ['prednisone', '体重增加', 1.5, 4, 0.05],
  ['azathioprine', '胃部不适', 1, 2.6, 0.12],
  ['azathioprine', '恶心或呕吐', 19.6, 20.2, 0.6],
  ['mycophenolate', '恶心或胃部不适', 28.5, 30.5, 0.22],
  ['mycophenolate', '腹泻', 28.5, 31.5, 0.14],
  ['prednisone', '食欲增加', 28.5, 32, 0.18],
  ['prednisone', '容易瘀青', 29, 34, 0.08],
  ['prednisone', '情绪变化', 28.5, 31.5, 0.12],
  ['alendronate', '烧心', 30.3, 40, 0.25],
  ['calcium', '便秘', 52, 58, 0.05],
  ['mycophenolate', '腹泻', 95.7, 97.2, 0.15],
  ['prednisone', '食欲增加', 95.8, 98, 0.12],
  ['belimumab', '注射部位红肿或瘙痒', 97.5, 112, 0.3],
  ['belimumab', '头痛', 97.5, 102, 0.15],
]

function feelSideEffects(day: number, doses: readonly TakenDoses[], random: Random) {
  const felt: Record<string, string[]> = {}
  for (const [medicine, effect, from, until, chance] of SIDE_EFFECTS) {
    // The first day of the from month counts, that of the until month does not, so two periods of
    // one medicine can meet without overlapping.
    if (day < startOfMonth(from) || day >= startOfMonth(until)) continue
    const name = nameOfMedicine(medicine)
    // One dose taken that day is enough. The medicine is matched by name, so takeDoses must pass
    // on the name that nameOfMedicine gives.
    const wasTaken = doses.some((dose) => dose.name === name && dose.takenDoses > 0)
    if (wasTaken && random.chance(chance)) (felt[name] ??= []).push(effect)
  }
  // An effect blamed on two medicines appears once in this list but under both names in the other.
  const effects = [...new Set(Object.values(felt).flat())]
  if (effects.length === 0) return {}
  return { medicationSideEffects: effects, medicationSideEffectsByMedication: felt }
}

/** Writes now and then, of what the day was like, and hardly ever the same twice. */
function keepNotebook(life: LifeCourse, random: Random) {
  // Each topic has its own queue. The calm days are copied because takeNote reorders its queue,
  // which would otherwise change the shared list.
  const waiting = Object.fromEntries(
    Object.entries(DIARY_NOTES).map(([topic, notes]) => [
      topic,
      // What happens on ordinary days has an order: first the new home, then the birds around it.
      topic === 'calmDays' ? [...notes] : shuffle(notes, random),
    ]),
  ) as Record<DiaryTopic, string[]>
  const visitDays = new Set(life.visits.map(({ day }) => day))

  // The first reason that applies decides: infection, change of dose, visit, complaint, ordinary
  // day. An infection or a visit ends the search even when it yields no text.
  return function write(day: number, feelings: Feelings, doses: readonly TakenDoses[]) {
    const infection = infectionOn(day)
    if (infection) {
      // The notes stand in the same order as INFECTIONS, and indexOf needs the very object from
      // that list. Adding an infection means adding its notes at the same place.
      const notes = INFECTION_NOTES[INFECTIONS.indexOf(infection)]!
      // One text for each day since the infection began; a day with an empty text, or past the
      // last one, gets null.
      return notes[day - startOfMonth(infection.month)] || null
    }
    const change = describeDoseChange(life, day)
    if (change) return change
    if (visitDays.has(day)) return random.chance(0.4) ? takeNote('visits') : null

    const complaints = listComplaints(life, day, feelings, doses)
    // She writes on 12 of 100 days with a complaint and on about 4 of 100 without.
    if (random.chance(complaints.length > 0 ? 0.88 : 0.957)) return null
    return takeNote(complaints.length > 0 ? random.pick(complaints) : chooseOrdinaryTopic(day))
  }

  // The note used goes to the back of its queue, so it returns only after all others of its topic.
  // A topic needs at least one note.
  function takeNote(topic: DiaryTopic) {
    const note = waiting[topic].shift()!
    waiting[topic].push(note)
    return note
  }

  function chooseOrdinaryTopic(day: number): DiaryTopic {
    const month = life.monthOfYear(day)
    // In spring and autumn this draw has no effect on the topic, and the choice falls through to
    // cat or calm days.
    if (random.chance(0.3)) {
      if (month === 12 || month <= 2) return 'winter'
      if (month >= 6 && month <= 8) return 'summer'
    }
    const hasCat = day > startOfMonth(38)
    return hasCat && random.chance(0.1) ? 'catDays' : 'calmDays'
  }
}

function listComplaints(
  life: LifeCourse,
  day: number,
  feelings: Feelings,
  doses: readonly TakenDoses[],
): DiaryTopic[] {
  // Questions she skipped are undefined here, so they fail each comparison and count as no
  // complaint.
  const { jointDiscomfort: joints, fatigue, sleep, rash, foamyOrBloodyUrine } = feelings
  const complaints: [DiaryTopic, boolean][] = [
    ['soreJoints', joints === 'moderate' || joints === 'obvious'],
    ['rash', rash === true],
    ['foamyUrine', foamyOrBloodyUrine === true],
    ['tired', fatigue === 'quite_tired' || fatigue === 'need_rest'],
    ['badSleep', sleep === 'restless' || sleep === 'poor'],
    ['highDose', life.prednisoneOn(day) >= 25],
    ['nothingTaken', doses.some(({ takenDoses }) => takenDoses === 0)],
  ]
  return complaints.flatMap(([topic, isTrue]) => (isTrue ? topic : []))
}

/**
 * Compares with the day before: 10 mg after 15 is told as a reduction. Beginning from 0 gives no
 * text, so the first tablets are not called an increase.
 */
function describeDoseChange({ prednisoneOn }: LifeCourse, day: number) {
  const [before, after] = [prednisoneOn(day - 1), prednisoneOn(day)]
  if (before === after || before === 0) return null
  return after < before ? `泼尼松减到每天${after}mg。` : `泼尼松加到每天${after}mg，早餐后吃。`
}
