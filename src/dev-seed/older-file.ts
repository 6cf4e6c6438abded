import { type SampleRow, writeNewRows } from '@/dev-seed/sample-rows'
import { drawPaper, drawSkin } from '@/dev-seed/ten-years/drawn-pictures'
import { databases } from '@/platform/database'
import { files } from '@/platform/files'
import { captureAccountSession } from '@/store/account-session'
import { makeOlderDatabase } from '@/store/older-database.fixture'
import { withDatabase } from '@/store/record-copies'
import { DAILY_SCHEMA } from '@/store/schema/daily-schema'

/** What version 11 of the app knew: two reports, a medicine taken three times a day, and a day with a photo. */
export async function leaveOlderFile() {
  const name = `tidewell_${captureAccountSession().userId}.db.before-schema-v12.bak`
  // One that lies there already was read, and may have been left by the app itself.
  if ((await databases.list()).includes(name)) throw new Error('OLDER_FILE_EXISTS')

  await files.writeBytes(`${files.documentDirectory}lab-reports/older-file.png`, drawPaper(name))
  await files.writeBytes(`${files.documentDirectory}photos/older-file.png`, drawSkin(name))
  await withDatabase(name, async (db) => {
    await makeOlderDatabase(db, 11)
    await db.exec(DAILY_SCHEMA)
    for (const [table, rows] of Object.entries(makeRows())) await writeNewRows(db, table, rows)
  })
}

/** The app lay elsewhere on the phone in those days. */
const EARLIER_DOCUMENTS = 'file:///earlier/Documents/'

function makeRows(): Record<string, SampleRow[]> {
  const visits = [
    { id: 'older-file-1', date: '2018-11-06', c3: 0.58 },
    { id: 'older-file-2', date: '2019-04-02', c3: 0.71 },
  ]
  const day = '2019-04-03'
  const saved = (date: string) => ({ created_at: `${date}T09:00:00.000Z` })
  const changed = (date: string) => ({ ...saved(date), updated_at: `${date}T09:00:00.000Z` })
  return {
    lab_reports: visits.map(({ id, date }) => ({
      id,
      server_id: id,
      image_uri: `${EARLIER_DOCUMENTS}lab-reports/older-file.png`,
      hospital_name: '青榆医院',
      report_date: date,
      report_type: '免疫',
      ...saved(date),
    })),
    observations: visits.map(({ id, date, c3 }) => ({
      id: `${id}-c3`,
      indicator_key: 'c3',
      indicator_name_zh: '补体C3',
      display_category: 'activity',
      canonical_unit: 'g/L',
      observed_at: date,
      raw_value: String(c3),
      raw_unit: 'g/L',
      raw_reference_range: '0.9-1.8',
      normalized_value: c3,
      normalized_unit: 'g/L',
      hospital_name: '青榆医院',
      source_report_id: id,
      ...saved(date),
    })),
    medications: [
      {
        id: 'older-file-medicine',
        name: '碳酸钙D3',
        pills_per_time: 1,
        times: '["08:00","13:00","20:00"]',
        start_date: day,
        ...changed(day),
      },
    ],
    daily_checkins: [
      {
        id: 'older-file-day',
        date: day,
        symptoms: '{"mood":"calm","sleep":"okay","rash":true}',
        note: '脸上有点红',
        ...changed(day),
      },
    ],
    photos: [
      {
        id: 'older-file-photo',
        check_in_date: day,
        uri: `${EARLIER_DOCUMENTS}photos/older-file.png`,
        captured_at: `${day}T08:30:00.000Z`,
        ...changed(day),
      },
    ],
  }
}
