import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { syncRecordChanges } from '@/backup-sync/record-sync-engine'
import { createPhoneApi, openPhones, type Phones } from '@/backup-sync/records/phones.fixture'

let phones: Phones
vi.mock(import('@/backup-sync/records/record-sync-api'), async (original) => ({
  ...(await original()),
  createRecordSyncApi: () => createPhoneApi(),
}))

vi.mock(import('@/medications/reminders/reminder-engine'), async (original) => ({
  ...(await original()),
  reconcileAllReminders: async () => ({}) as never,
}))

beforeEach(() => {
  phones = openPhones()
})
afterEach(() => phones.close())

test('what one phone writes is on the other', async () => {
  const first = await phones.switchTo('first')
  await first.db.run(
    "INSERT INTO daily_checkins (id, date, note) VALUES ('a', '2026-03-05', 'hello')",
  )
  expect(await syncRecordChanges(first.userId)).toMatchObject({ state: 'complete', uploaded: 1 })
  const second = await phones.switchTo('second')
  expect(await syncRecordChanges(second.userId)).toMatchObject({ state: 'complete', downloaded: 1 })
  expect(await second.db.all('SELECT date, note FROM daily_checkins')).toEqual([
    { date: '2026-03-05', note: 'hello' },
  ])
  expect(await second.db.all('SELECT * FROM record_sync_outbox')).toEqual([])
})
