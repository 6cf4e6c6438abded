import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { onRequest, requests, service } from '@/account/service.fixture'
import { passTime, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { emptyFiles, files } from '@/platform/files.node'
import { http } from '@/platform/http'
import type { LocalMaterialRow } from '@/reports/material-records'
import { getLocalMaterial, markLocalMaterialDeleted, saveLocalMaterial } from '@/reports/material-store'
import {
  fetchLocalMaterial,
  kickLocalMaterialSync,
  pauseLocalMaterialSync,
  resumeLocalMaterialSync,
  runLocalMaterialSyncNow,
  stopLocalMaterialSync,
} from '@/reports/material-sync'
import { signInAnew } from '@/reports/signed-in.fixture'
import { clearCurrentUser, getCurrentUserId, getDb, setCurrentUser } from '@/store/local-db'
import { sampleReport } from '../../dev-service/sample-report.ts'

vi.mock('@/account/service-address', async () => ({
  API_BASE_URL: (await import('@/account/service.fixture')).service.url,
}))

const photo = new Uint8Array(50_000).fill(7)
const image = { extension: 'jpg', content: photo }

let db: Database
let email: string

/** The waits for which the runner has set its timer; time passes only when a test lets it. */
const waits: (number | undefined)[] = []
const { setTimeout: setRealTimeout } = globalThis
vi.spyOn(globalThis, 'setTimeout').mockImplementation(((run: () => void, ms?: number) => {
  if (run !== kickLocalMaterialSync) return setRealTimeout(run, ms)
  waits.push(ms)
  return 0
}) as typeof setTimeout)

beforeEach(async () => {
  stopClock('2026-03-01T08:00:00Z')
  stopLocalMaterialSync()
  emptyFiles()
  ;({ db, email } = await signInAnew())
  waits.length = 0
})

const putReport = (id = '17') => service.putPaper(email, sampleReport(id, image))

async function saveReport(id = '17') {
  await fetchLocalMaterial('lab_report', id)
  await saveLocalMaterial('lab_report', id)
}

const readMaterial = async (id = '17') => (await getLocalMaterial('lab_report', id))!
const listJobs = () => db.all('SELECT * FROM local_material_jobs ORDER BY operation')

/** Lets the runner wake as often as it wants to, up to a minute on the clock. */
async function runUntilIdle() {
  await runLocalMaterialSyncNow()
  for (let passes = 0; waits.length > 0; passes++) {
    expect(passes).toBeLessThan(30)
    passTime(waits.pop()!)
    waits.length = 0
    await runLocalMaterialSyncNow()
  }
}

test('a saved report gets its image, the service hears of it, and then nothing runs any more', async () => {
  putReport()
  await saveReport()
  await runUntilIdle()
  expect(requests()).toEqual([
    'GET /reports/17/local-draft',
    expect.stringMatching('GET /files/'),
    'POST /reports/17/ack-local-import',
  ])
  await expectAllInPlace()

  const query = vi.spyOn(db, 'all')
  await saveLocalMaterial('lab_report', '17')
  await runUntilIdle()
  expect(query).toHaveBeenCalledTimes(1)
  expect(requests()).toHaveLength(4)
})

async function expectAllInPlace() {
  const material = await readMaterial()
  expect(await files.readBytes(material.image_uri!)).toEqual(photo)
  const saved = await db.all('SELECT image_uri FROM lab_reports')
  expect(saved).toEqual([{ image_uri: material.image_uri }])
  expect(await db.all('SELECT id FROM user_metric_memberships')).toHaveLength(5)
  expect(material.acknowledged_version).toBe(material.source_version)
  expect(await listJobs()).toEqual([])
  expect(await listImages()).toHaveLength(1)
  const { accessToken: token } = service.signIn(email)
  const headers = { Authorization: `Bearer ${token}` }
  const { text } = await http.send({ method: 'GET', url: `${service.url}/reports/17`, headers })
  expect(JSON.parse(text).status).toBe('client_archived')
}

const listImages = () =>
  files.list(`${files.documentDirectory}local-material-images/${getCurrentUserId()}/`)

describe('killing the app', () => {
  let stepsLeft = Infinity
  const live = () => {
    if (stepsLeft <= 0) throw new Error('KILLED')
    stepsLeft -= 1
  }
  /** Ends the app before what the call does, or right after it. */
  const killable =
    <Args extends unknown[], Result>(call: (...args: Args) => Promise<Result>) =>
    async (...args: Args) => {
      live()
      const result = await call(...args)
      live()
      return result
    }

  it('at any moment loses nothing and leaves nothing behind', { timeout: 60_000 }, async () => {
    const { send } = http
    const { download, move, remove } = files
    http.send = killable(send)
    files.download = killable(download)
    files.move = killable(move)
    files.remove = killable(remove)

    let kills = 0
    for (let isDone = false; !isDone; kills++) {
      const t0 = Date.now()
      ;({ db, email } = await signInAnew())
      putReport()
      const { transaction } = db
      db.transaction = killable(transaction) as Database['transaction']
      stepsLeft = kills
      isDone = await saveReport()
        .then(runUntilIdle)
        .then(
          () => stepsLeft > 0,
          (e) => (kills === 200 && console.log(e), false),
        )
      stepsLeft = Infinity
      stopLocalMaterialSync()
      await runLocalMaterialSyncNow()
      db.transaction = transaction

      await saveReport()
      await runUntilIdle()
      await expectAllInPlace()
      console.log(kills, isDone, Date.now() - t0)
    }
    expect(kills).toBeGreaterThan(20)
    Object.assign(http, { send })
    Object.assign(files, { download, move, remove })
  })
})
