import { loadPersonalInfo, savePersonalInfo } from '@/account/personal-info-store'
import type { Chance } from '@/backup-sync/records/lives/chance.fixture'
import type { Database, SqlValue } from '@/platform/database.types'
import { getTrendFavorites, toggleTrendFavorite } from '@/user-metrics/trend-favorites'

/** Where people put one thing beside another. Each is added or taken away without a thought of the others. */
interface Place {
  /** Null while the phone hasn't got it. */
  read(db: Database): Promise<string | null>
  toggle(db: Database, entry: string): Promise<unknown>
}

const NOW = "strftime('%Y-%m-%dT%H:%M:%fZ', 'now')"
const DAY = '2026-04-01'

const toggleIn = (text: string, entry: string) =>
  text.includes(entry) ? text.replace(entry, '') : text + entry

/** A text in a row that is made by whoever writes it first, if `insert` tells how. */
function textIn(
  table: string,
  insert: string | null,
  column: string,
  where = `date = '${DAY}'`,
  store: (text: string) => SqlValue = (text) => text || null,
): Place {
  const read = async (db: Database) => {
    const row = await db.first<{ text: string | null }>(
      `SELECT ${column} AS text FROM ${table} WHERE ${where}`,
    )
    return row || insert ? (row?.text ?? '') : null
  }
  return {
    read,
    async toggle(db, entry) {
      const text = toggleIn((await read(db)) ?? '', entry)
      await db.transaction(async (tx) => {
        if (insert) await tx.run(`INSERT INTO ${table} ${insert} ON CONFLICT DO NOTHING`)
        await tx.run(
          `UPDATE ${table} SET ${column.split(' ')[0]} = ?, updated_at = ${NOW} WHERE ${where}`,
          [store(text)],
        )
      })
    },
  }
}

const detail = (member: 'drugAllergies' | 'notes'): Place => ({
  read: async () => (await loadPersonalInfo())[member],
  async toggle(_, entry) {
    const info = await loadPersonalInfo()
    await savePersonalInfo({ ...info, [member]: toggleIn(info[member], entry) })
  },
})

const day = `(id, date, updated_at) VALUES (hex(randomblob(4)), '${DAY}', ${NOW})`
const signal = `(id, date, signal_id, kind, value_json, updated_at)
  VALUES (hex(randomblob(4)), '${DAY}', 'weight', 'number', '{}', ${NOW})`

const readEffects = textIn('daily_checkins', day, "symptoms -> '$.medicationSideEffects'").read

const PLACES: Record<string, Place> = {
  'side effects': {
    read: readEffects,
    async toggle(db, entry) {
      const felt: string[] = JSON.parse((await readEffects(db)) || '[]')
      const others = felt.filter((effect) => effect !== entry)
      const effects = others.length < felt.length ? others : [...felt, entry]
      await db.transaction(async (tx) => {
        await tx.run(`INSERT INTO daily_checkins ${day} ON CONFLICT DO NOTHING`)
        await tx.run(
          `UPDATE daily_checkins SET updated_at = ${NOW},
              symptoms = json_set(symptoms, '$.medicationSideEffects', json(?))
            WHERE date = '${DAY}'`,
          [JSON.stringify(effects)],
        )
      })
    },
  },
  'note of a day': textIn('daily_checkins', day, 'note'),
  'remark of a dose': textIn(
    'daily_checkins',
    day,
    `medications ->> '$[0].doseNotes."0"'`,
    `date = '${DAY}'`,
    (text) =>
      JSON.stringify([
        { medicationId: 'm', takenDoseIndices: [0], takenDoses: 1, doseNotes: { 0: text } },
      ]),
  ),
  'remark of a signal': textIn('body_signal_entries', signal, 'note'),
  'record written by hand': textIn('manual_timeline_records', null, 'notes', "id = 'visit'"),
  'diagnosis on a paper': textIn('medical_records', null, 'diagnosis', "id = 'visit'"),
  'passage of a paper': textIn(
    'medical_documents',
    null,
    "sections_json ->> '$[0].valueRaw'",
    "id = 'scan'",
    (valueRaw) => JSON.stringify([{ id: 'a', labelRaw: '所见', valueRaw, order: 0 }]),
  ),
  allergies: detail('drugAllergies'),
  'other details': detail('notes'),
  stars: {
    read: async () => (await getTrendFavorites()).map((star) => star.canonicalName).join(' '),
    toggle: (_, entry) => toggleTrendFavorite(entry),
  },
}

/** What people enter beside what stands there already, and what must have become of it in the end. */
export function createEntries(chance: Chance) {
  const entries: { place: string; entry: string; isRemoved: boolean }[] = []
  return {
    begin: (db: Database) =>
      db.exec(`
        INSERT INTO manual_timeline_records (id, record_type, record_date, created_at, updated_at)
          VALUES ('visit', 'visit_record', '${DAY}', '', ${NOW});
        INSERT INTO medical_records (id, created_at, updated_at) VALUES ('visit', '', ${NOW});
        INSERT INTO medical_documents (id, sections_json, created_at, updated_at)
          VALUES ('scan', '[]', '', ${NOW})`),
    async write(db: Database) {
      const place = chance.pick(Object.keys(PLACES))
      const { read, toggle } = PLACES[place]!
      const text = await read(db)
      if (text === null) return
      const seen = entries.filter((one) => one.place === place && text.includes(one.entry))
      if (seen.length > 0 && chance.happens(0.25)) {
        const { entry } = chance.pick(seen)
        for (const one of seen) one.isRemoved ||= one.entry === entry
        await toggle(db, entry)
      } else {
        const entry = `第${entries.length}句${chance.pick(['。', '，', '；'])}`
        entries.push({ place, entry, isRemoved: false })
        await toggle(db, entry)
      }
    },
    async findFaults(db: Database) {
      const faults: string[] = []
      for (const { place, entry, isRemoved } of entries) {
        const text = (await PLACES[place]!.read(db)) ?? ''
        const count = text.split(entry).length - 1
        if (count !== (isRemoved ? 0 : 1))
          faults.push(
            `${place}: ${entry} ${isRemoved ? '(removed) ' : ''}${count} times in ${text}`,
          )
      }
      return faults
    },
  }
}
