import { expect, test } from '@jest/globals'
import { waitFor } from '@testing-library/react-native'
import { medicationsApi } from '@/medications/medication-store'
import { databases } from '@/platform/database'
import { startup } from '@/shell/app'
import { damage } from '@/store/damaged-file.fixture'
import { getCurrentUserId, getDb } from '@/store/local-db'
import { makeOlderDatabase } from '@/store/older-database.fixture'
import { trendsApi } from '@/trends/trends-api'
import { currentPath, enterCode, openPath, press, see, signIn, startApp } from './app'

test('whoever’s record was damaged finds what could be read of it, and is told', async () => {
  await startApp()
  await signIn('ping@example.org')
  await medicationsApi.create({ name: '羟氯喹', times: ['08:00'] })
  const record = await getDb()
  startup.signOut()
  const table = await record.first<{ page: number }>(
    "SELECT rootpage - 1 AS page FROM sqlite_master WHERE name = 'migration_meta'",
  )
  await record.close()
  await damage(record.name, table!.page)

  await enterCode('ping@example.org')
  await see('记录文件损坏了')
  await press('确认')
  await see('羟氯喹')
})

test('a report that only an older file on the phone still holds stands on its trend again', async () => {
  await startApp()
  await signIn('mei@example.org')
  const file = `tidewell_${getCurrentUserId()}.db`
  startup.signOut()
  const older = await databases.open(`${file}.before-schema-v12.bak`)
  await makeOlderDatabase(older, 11)
  await older.exec(`
    INSERT INTO lab_reports (id, server_id, hospital_name, report_date, created_at)
      VALUES ('r1', 's1', '青榆医院', '2019-04-02', '2019-04-02T08:00:00Z');
    INSERT INTO observations (id, indicator_key, indicator_name_zh, observed_at, raw_value, raw_unit,
        normalized_value, normalized_unit, canonical_unit, hospital_name, source_report_id, created_at)
      VALUES ('o1', 'c3', '补体C3', '2019-04-02', '0.61', 'g/L', 0.61, 'g/L', 'g/L', '青榆医院', 'r1',
        '2019-04-02T08:00:00Z')`)
  await older.close()

  await enterCode('mei@example.org')
  await see('今日')
  const trend = await waitFor(async () => {
    const { data } = await trendsApi.listUniversal()
    const found = data.find(({ displayName }) => displayName === '补体C3')
    expect(found).toBeDefined()
    return found!
  })
  await openPath(`/trends/universal/${encodeURIComponent(trend.canonicalName)}`)
  await see('0.61')
  await openPath('/report/s1')
  await see('青榆医院')
  expect(currentPath()).toBe('/report/s1')
})
