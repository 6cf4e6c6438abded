import { expect, test } from 'vitest'
import { databases } from '@/platform/database'
import { getDb, setCurrentUser } from '@/store/local-db'

test('nothing opens while steps of the opening are missing', async () => {
  setCurrentUser('ana')
  await expect(getDb()).rejects.toThrow('LOCAL_DB_OPENING_STEPS_MISSING')
  expect(await databases.list()).toEqual([])
})
