import { syncRecordChanges } from '@/backup-sync/record-sync-engine'
import { type Chance, createChance } from '@/backup-sync/records/lives/chance.fixture'
import { createEntries } from '@/backup-sync/records/lives/entries.fixture'
import { createReports } from '@/backup-sync/records/lives/reports.fixture'
import { openPhones } from '@/backup-sync/records/phones.fixture'
import { remotePayload } from '@/backup-sync/records/synced-rows'
import type { Database, Sql, SqlValue } from '@/platform/database.types'
import { RECORD_SYNC_KEY_COLUMNS, RECORD_SYNC_TABLES } from '@/store/schema/record-sync-entities'

interface Cell {
  table: string
  where: string
  /** SQL that reads the cell, and that sets it to `?`. */
  read: string
  write: string
}

const column = (table: string, where: string, name: string): Cell => ({
  table,
  where,
  read: name,
  write: `${name} = ?`,
})
const member = (table: string, where: string, name: string, path: string): Cell => ({
  table,
  where,
  read: `${name} ->> '${path}'`,
  write: `${name} = json_set(${name}, '${path}', ?)`,
})

const NOW = "strftime('%Y-%m-%dT%H:%M:%fZ', 'now')"
const things = ['1', '2', '3']

/** A row that people write, with the parts of it that they write apart. */
interface Thing {
  table: string
  where: string
  insert: string
  cells: Cell[]
  /** Whoever writes it first makes it, also after a deletion. */
  returns: boolean
}

function describeThings(): Thing[] {
  return things.flatMap((n): Thing[] => {
    const day = `date = '2026-03-0${n}'`
    const medicine = `id = 'medicine-${n}'`
    const result = `id = 'result-${n}'`
    return [
      {
        table: 'daily_checkins',
        where: day,
        insert: `(id, date, updated_at) VALUES (hex(randomblob(4)), '2026-03-0${n}', ${NOW})`,
        cells: [
          column('daily_checkins', day, 'note'),
          member('daily_checkins', day, 'symptoms', '$.mood'),
          member('daily_checkins', day, 'symptoms', '$.custom.pain'),
        ],
        returns: true,
      },
      {
        table: 'body_signal_entries',
        where: `${day} AND signal_id = 'weight'`,
        insert: `(id, date, signal_id, kind, value_json, updated_at)
          VALUES (hex(randomblob(4)), '2026-03-0${n}', 'weight', 'number', '{}', ${NOW})`,
        cells: [column('body_signal_entries', `${day} AND signal_id = 'weight'`, 'note')],
        returns: true,
      },
      {
        table: 'medications',
        where: medicine,
        insert: `(id, name, updated_at) VALUES ('medicine-${n}', 'new', ${NOW})`,
        cells: ['name', 'color_key', 'times'].map((name) => column('medications', medicine, name)),
        returns: false,
      },
      {
        table: 'observations',
        where: result,
        insert: `(id, indicator_name_zh, observed_at) VALUES ('result-${n}', 'C3', '2026-03-05')`,
        cells: ['raw_value', 'hospital_name'].map((name) => column('observations', result, name)),
        returns: false,
      },
    ]
  })
}

/** Rows that each phone makes under an id of its own, with what refers to them. */
async function makeTwins(db: Sql, chance: Chance) {
  const n = chance.pick(things)
  const id =
    chance.pick(['a', 'b', 'c', 'd', 'e']) + Math.floor(performance.now() * 1000).toString(36)
  const unless = 'ON CONFLICT DO NOTHING'
  await db.transaction(async (tx) => {
    if (chance.happens(0.5)) {
      await tx.exec(`
        INSERT INTO user_lab_concepts (id, server_concept_id, display_name, normalized_name, updated_at)
          VALUES ('${id}', 'server-${n}', 'C3 ${id}', 'c3', ${NOW}) ${unless};
        INSERT INTO user_lab_concept_observations
            (id, concept_id, source_report_id, report_item_id, observed_at, raw_name, updated_at)
          SELECT 'of-${id}', id, 'report', 'item-${chance.pick(things)}', '2026-03-05', 'C3', ${NOW}
          FROM user_lab_concepts WHERE server_concept_id = 'server-${n}' ${unless};
        INSERT INTO user_metric_memberships
            (id, metric_id, source_kind, source_observation_id, origin_metric_id, assigned_by, created_at, updated_at)
          SELECT 'place-${id}', 'metric', 'user_concept_observation', id, 'metric', 'app', ${NOW}, ${NOW}
          FROM user_lab_concept_observations WHERE id LIKE 'of-%' ${unless};`)
    } else {
      await tx.exec(`
        INSERT INTO user_metric_concepts (id, display_name, normalized_name, created_at, updated_at)
          VALUES ('concept-${n}', 'IgG', 'igg', '', ${NOW}) ${unless};
        INSERT INTO user_metric_groups
            (id, primary_concept_id, display_name, normalized_name, created_at, updated_at)
          VALUES ('${id}', 'concept-${n}', 'IgG ${id}', 'igg', '', ${NOW}) ${unless};
        INSERT INTO user_metric_group_members (id, group_id, concept_id, joined_at, created_at, updated_at)
          SELECT 'in-${id}', id, 'concept-${n}', '', '', ${NOW}
          FROM user_metric_groups WHERE primary_concept_id = 'concept-${n}' ${unless};`)
    }
  })
}

/** Puts one trend into another. */
async function mergeTrends(db: Sql, chance: Chance) {
  await db.run(
    `UPDATE user_metric_group_members SET group_id = home.id, updated_at = ${NOW}
      FROM user_metric_groups AS home
      WHERE home.primary_concept_id = ? AND concept_id = ?`,
    [`concept-${chance.pick(things)}`, `concept-${chance.pick(things)}`],
  )
}

/**
 * A time with three phones, chosen by the seed. Gives what is wrong at its end. A service that loses all its rows
 * meanwhile gets them back from phones that each know something else, so an edit may then be lost, too.
 */
export async function liveWithThreePhones(seed: number, losesRows = false): Promise<string[]> {
  const chance = createChance(seed)
  const phones = openPhones({
    rowsAtOnce: chance.pick([3, 10, 1000]),
    partLength: chance.pick([50, 1e6]),
    partsInline: 1,
  })
  const names = ['first', 'second', 'third']
  const all = describeThings()
  const entries = createEntries(chance)
  const reports = createReports(chance)
  const made = new Set<Thing>()
  /** The values that were written over each value, by the value and its place. */
  const overwritten = new Map<string, string[]>()
  let lastValue = 0

  async function write(tx: Sql, phone: string) {
    const thing = chance.pick(all)
    const { table, where, insert, cells, returns } = thing
    const row = await tx.first(`SELECT 1 FROM ${table} WHERE ${where}`)
    if (row && chance.happens(0.12)) {
      await tx.run(`DELETE FROM ${table} WHERE ${where}`)
      // With it goes what was written into it, even where another phone's edit brings the row back.
      for (const key of overwritten.keys()) if (key.startsWith(`${where} `)) overwritten.delete(key)
      return
    }
    if (!row) {
      if (!returns && made.has(thing)) return
      made.add(thing)
      await tx.run(`INSERT INTO ${table} ${insert}`)
    }
    const cell = chance.pick(cells)
    const value = `"${phone} ${++lastValue}"`
    const before = await tx.first<{ value: SqlValue }>(
      `SELECT ${cell.read} AS value FROM ${table} WHERE ${where}`,
    )
    const key = `${where} ${cell.read} ${before!.value}`
    overwritten.set(key, [...(overwritten.get(key) ?? []), value])
    const isTimed = table !== 'observations'
    await tx.run(
      `UPDATE ${table} SET ${cell.write} ${isTimed ? `, updated_at = ${NOW}` : ''} WHERE ${where}`,
      [value],
    )
  }

  try {
    await entries.begin((await phones.switchTo('first')).db)
    for (let step = 0; step < 60; step++) {
      const phone = chance.pick(names)
      const { userId, db } = await phones.switchTo(phone)
      for (let edit = chance.pick([0, 1, 3]); edit > 0; edit--) {
        if (chance.happens(0.15)) await makeTwins(db, chance)
        else if (chance.happens(0.1)) await mergeTrends(db, chance)
        else if (chance.happens(0.3)) await entries.write(db)
        else if (chance.happens(0.25)) await reports.write()
        else await db.transaction((tx) => write(tx, phone))
      }
      if (chance.happens(0.4)) continue
      if (losesRows && chance.happens(0.03)) phones.service.reset('ana')
      if (chance.happens(0.25))
        phones.lose(chance.pick(['request', 'answer']), chance.pick([0, 0, 1, 2, 3, 5, 8]))
      phones.fill(chance.happens(0.2))
      const pass = syncRecordChanges(userId)
      while (chance.happens(0.4)) await db.transaction((tx) => write(tx, phone))
      if (chance.happens(0.15)) phones.leave()
      await pass
    }
    return await compare(phones.switchTo)
  } finally {
    await phones.close()
  }

  async function compare(switchTo: typeof phones.switchTo) {
    const faults: string[] = []
    phones.lose(null)
    phones.fill(false)
    for (let round = 0; round < 4; round++) {
      for (const name of names) {
        const { userId } = await switchTo(name)
        const result = await syncRecordChanges(userId)
        // After a long time without an answer one pass may not be enough.
        if (round > 0 && result.state !== 'complete')
          faults.push(`${name} ends as ${JSON.stringify(result)}`)
      }
    }
    const records: string[][] = []
    for (const name of names) {
      const { db } = await switchTo(name)
      records.push(await describeRecord(db))
      const { left } = (await db.first<{ left: number }>(
        'SELECT (SELECT count(*) FROM record_sync_outbox) + (SELECT count(*) FROM record_sync_flights) AS left',
      ))!
      if (left > 0) faults.push(`${name} has ${left} changes left`)
    }
    for (const [index, record] of records.entries()) {
      const [first = []] = records
      for (const row of record.filter((row) => !first.includes(row)))
        faults.push(`only ${names[index]}: ${row}`)
      for (const row of first.filter((row) => !record.includes(row)))
        faults.push(`not ${names[index]}: ${row}`)
    }
    const { db } = await switchTo('first')
    for (const { table, where, cells } of losesRows ? [] : all) {
      for (const { read } of cells) {
        const cell = await db.first<{ value: SqlValue }>(
          `SELECT ${read} AS value FROM ${table} WHERE ${where}`,
        )
        const later = cell?.value && overwritten.get(`${where} ${read} ${cell.value}`)
        if (later)
          faults.push(`${table} ${where} ${read}: ${cell.value} stands in place of ${later}`)
      }
    }
    if (!losesRows)
      faults.push(...(await entries.findFaults(db)), ...(await reports.findFaults(db)))
    for (const [name, query] of Object.entries(DANGLING)) {
      // With its rows a service has lost what it knew of deletions.
      if (losesRows && name !== 'member without trend') continue
      for (const row of await db.all(query)) faults.push(`${name}: ${JSON.stringify(row)}`)
    }
    return faults
  }
}

const DANGLING = {
  'result without concept':
    'SELECT * FROM user_lab_concept_observations WHERE concept_id NOT IN (SELECT id FROM user_lab_concepts)',
  'place without result': `SELECT * FROM user_metric_memberships
    WHERE source_kind = 'user_concept_observation' AND source_observation_id NOT IN (SELECT id FROM user_lab_concept_observations)`,
  'member without trend':
    'SELECT * FROM user_metric_group_members WHERE group_id NOT IN (SELECT id FROM user_metric_groups)',
}

async function describeRecord(db: Database) {
  const texts: string[] = []
  for (const table of RECORD_SYNC_TABLES) {
    for (const row of await db.all<Record<string, SqlValue>>(`SELECT * FROM ${table}`)) {
      // Of a deleted paper each phone keeps a mark of its own.
      if (row.state === 'deleted') continue
      // Each phone has ids of its own for rows that are known by something else.
      if (!RECORD_SYNC_KEY_COLUMNS[table].some((column) => column === 'id')) delete row.id
      const shared = remotePayload(table, row)
      const filled = Object.entries(shared).filter(([, value]) => value !== null)
      texts.push(`${table} ${JSON.stringify(Object.fromEntries(filled))}`)
    }
  }
  return texts
}
