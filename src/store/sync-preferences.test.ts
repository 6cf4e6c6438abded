import { expect, test } from 'vitest'
import { newId } from '@/store/ids-and-times'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { readSyncPreference, writeSyncPreference } from '@/store/sync-preferences'

test('a setting lies in the record of its own account, and only a change is sent on', async () => {
  provideOpeningSteps(simpleOpeningSteps)
  clearCurrentUser()
  const [ana, ben] = [`ana-${newId()}`, `ben-${newId()}`]
  setCurrentUser(ana)
  const db = await getDb()
  const sent = async () => (await db.all('SELECT * FROM record_sync_outbox')).length

  expect(await readSyncPreference(ana, 'personal_info')).toBeNull()
  await writeSyncPreference(ana, 'personal_info', '{"name":"Ana"}')
  await writeSyncPreference(ben, 'personal_info', '{"name":"Ben"}')
  expect(await readSyncPreference(ana, 'personal_info')).toBe('{"name":"Ana"}')
  expect(await readSyncPreference(ben, 'personal_info')).toBeNull()

  expect(await sent()).toBe(1)
  await db.run('DELETE FROM record_sync_outbox')
  await writeSyncPreference(ana, 'personal_info', '{"name":"Ana"}')
  expect(await sent()).toBe(0)
})
