import { expect, test } from 'vitest'
import { driver } from '@/platform/database'
import { databaseCases } from '@/platform/database-cases'
import { makeDatabases } from '@/platform/database-opening'

const databases = makeDatabases(driver, 300)

test.each(databaseCases)('$name', async ({ check }) => {
  await expect(check(databases)).resolves.toBeUndefined()
})
