import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { syncRecordChanges } from '@/backup-sync/record-sync-engine'
import { createPhoneApi, openPhones, type Phones } from '@/backup-sync/records/phones.fixture'
import { mustCheckPlans, readPlanDoubt } from '@/medications/plan-doubt'
import type { Database, Sql } from '@/platform/database.types'
import { prepareLegacyAccount } from '@/recovery/account-recovery'
import { withoutRecovery } from '@/recovery/older-files.fixture'
import { damage } from '@/store/damaged-file.fixture'
import { provideOpeningSteps } from '@/store/opening-steps'
import { withDatabase } from '@/store/record-copies'

vi.mock(import('@/backup-sync/records/record-sync-api'), async (original) => ({
  ...(await original()),
  createRecordSyncApi: () => createPhoneApi(),
}))

const addDays = (...dates: string[]) =>
  dates
    .map(
      (date) => `INSERT INTO daily_checkins (id, date, note, updated_at)
        VALUES ('d${date}', '${date}', '${date}', '${date}');`,
    )
    .join('')

const contentOf = async (db: Sql) => ({
  medicines: await db.all('SELECT name, color_key AS colour FROM medications'),
  days: (await db.all<{ date: string }>('SELECT date FROM daily_checkins ORDER BY date')).map(
    ({ date }) => date,
  ),
  visits: await db.all('SELECT id, hospital_name AS hospital FROM medical_records'),
})

let phones: Phones

beforeEach(() => {
  phones = openPhones()
  provideOpeningSteps({ ...withoutRecovery, prepareLegacyAccount })
})
afterEach(() => phones.close())

async function sync(phone: string) {
  const { userId, db } = await phones.switchTo(phone)
  expect(await syncRecordChanges(userId)).toMatchObject({ state: 'complete' })
  return db
}

/** While the app is closed. */
async function damageTables(record: Database, ...names: string[]) {
  phones.leave()
  await record.close()
  const tables = await withDatabase(record.name, (db) =>
    db.all<{ page: number }>(
      `SELECT rootpage - 1 AS page FROM sqlite_master
        WHERE name IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(names)],
    ),
  )
  for (const { page } of tables) await damage(record.name, page)
}

test('of a damaged record sync brings what is lost, and carries on only what was still to be sent', async () => {
  const { db: first } = await phones.switchTo('first')
  await first.exec(`
    INSERT INTO medications (id, name, color_key, updated_at) VALUES ('m', 'a', 'red', '2024');
    INSERT INTO medical_records (id, hospital_name) VALUES ('lost', '仁济医院');
    ${addDays('2024-05-01', '2024-05-02', '2024-05-03')}`)
  await sync('first')
  const second = await sync('second')
  await second.exec(`
    UPDATE medications SET name = 'b', updated_at = '2025';
    DELETE FROM daily_checkins WHERE date = '2024-05-02'`)
  await sync('second')

  await first.exec(`
    UPDATE medications SET color_key = 'blue', updated_at = '2026';
    DELETE FROM daily_checkins WHERE date = '2024-05-03';
    ${addDays('2024-05-04')}`)
  await damageTables(first, 'migration_meta', 'medical_records')

  const mended = await sync('first')
  expect(mended).not.toBe(first)
  const expected = {
    medicines: [{ name: 'b', colour: 'blue' }],
    days: ['2024-05-01', '2024-05-04'],
    visits: [{ id: 'lost', hospital: '仁济医院' }],
  }
  expect(await contentOf(mended)).toEqual(expected)
  expect(await contentOf(await sync('second'))).toEqual(expected)
})

test('medicines that damage has taken are to be checked until sync has brought them', async () => {
  const first = await sync('first')
  await first.exec(`
    INSERT INTO medications (id, name, reminder, updated_at) VALUES ('m', 'a', 1, '2024');
    ${addDays('2024-05-01')}`)
  await sync('first')
  await damageTables(first, 'migration_meta', 'medications')
  const { db } = await phones.switchTo('first')
  expect(await mustCheckPlans()).toBe(true)
  expect((await readPlanDoubt(db)).unread).toHaveLength(1)
  await sync('first')
  expect(await db.all('SELECT name, reminder FROM medications')).toEqual([
    { name: 'a', reminder: 1 },
  ])
  expect(await mustCheckPlans()).toBe(false)
})

test('medicines that damage has taken before they were sent are there again, with their present doses', async () => {
  const first = await sync('first')
  const doses = 'SELECT name, pills_per_time AS dose FROM medications ORDER BY name'
  const add = (name: string) =>
    first.exec(
      `INSERT INTO medications (id, name, updated_at) VALUES ('${name}', '${name}', '2024')`,
    )
  await add('a')
  await sync('first')
  await add('b')
  await first.exec(
    "UPDATE medications SET pills_per_time = 3, updated_at = '2025' WHERE name = 'a'",
  )
  phones.lose('request')
  await syncRecordChanges((await phones.switchTo('first')).userId)
  // These were on their way, and this one waits.
  await add('c')
  await damageTables(first, 'migration_meta', 'medications')
  const expected = [
    { name: 'a', dose: 3 },
    { name: 'b', dose: 1 },
    { name: 'c', dose: 1 },
  ]
  expect(await (await phones.switchTo('first')).db.all(doses)).toEqual(expected)
  await sync('first')
  expect(await (await sync('second')).all(doses)).toEqual(expected)
})

test('an old dose from an older copy gives way to the present one, here and at the service', async () => {
  const first = await sync('first')
  const doses = 'SELECT pills_per_time AS dose, reminder FROM medications'
  await first.exec(`INSERT INTO medications (id, name, pills_per_time, reminder, updated_at)
    VALUES ('m', '泼尼松', 6, 1, '2024')`)
  await withDatabase(`${first.name}.before-schema-v9.bak`, (copy) => first.copyInto(copy))
  await first.exec("UPDATE medications SET pills_per_time = 1, updated_at = '2025'")
  await sync('first')
  phones.leave()
  await first.close()
  await damage(first.name, 0)

  const { db } = await phones.switchTo('first')
  expect([await db.all(doses), await mustCheckPlans()]).toEqual([[{ dose: 6, reminder: 0 }], true])
  await sync('first')
  expect([await db.all(doses), await mustCheckPlans()]).toEqual([[{ dose: 1, reminder: 1 }], false])
  expect(await (await sync('second')).all(doses)).toEqual([{ dose: 1, reminder: 1 }])
})

test('what the service has lost by now it gets from the damaged record', async () => {
  const first = await sync('first')
  await first.exec(addDays('2024-05-01'))
  await sync('first')
  await damageTables(first, 'migration_meta')
  phones.service.reset('ana')

  await sync('first')
  expect(await contentOf(await sync('second'))).toMatchObject({ days: ['2024-05-01'] })
})

test('of a record that was damaged twice only the last one tells what is to be sent', async () => {
  const first = await sync('first')
  await first.exec(addDays('2024-05-01', '2024-05-02'))
  await sync('first')
  await first.exec("DELETE FROM daily_checkins WHERE date = '2024-05-01'")
  await damageTables(first, 'migration_meta')

  const second = await sync('first')
  await second.exec(addDays('2024-05-01'))
  await sync('first')
  await damageTables(second, 'migration_meta')

  expect(await contentOf(await sync('first'))).toMatchObject({ days: ['2024-05-01', '2024-05-02'] })
})

test.each(['outbox SET capture_json', 'outbox SET base_json', 'shadow SET payload_json'])(
  'an edit reaches the other phone although a note of sync is damaged: %s',
  async (note) => {
    const first = await sync('first')
    await first.exec(addDays('2024-05-01', '2024-05-02'))
    await sync('first')
    await sync('second')
    const { userId } = await phones.switchTo('first')
    await first.exec(`
      UPDATE daily_checkins SET note = 'new' WHERE date = '2024-05-02';
      UPDATE record_sync_${note} = '{"note":'`)
    await syncRecordChanges(userId)
    await sync('first')
    expect(await (await sync('second')).all('SELECT note FROM daily_checkins')).toEqual([
      { note: '2024-05-01' },
      { note: 'new' },
    ])
  },
)
