import { beforeEach, expect, it, vi } from 'vitest'
import { databases } from '@/platform/database'
import { emptyFiles, files } from '@/platform/files.node'
import { clearKeyValue, keyValue } from '@/platform/key-value.node'
import { notifications, resetNotifications } from '@/platform/notifications.node'
import {
  deleteLocalAccountData,
  resumePendingLocalAccountDataCleanup,
} from '@/shell/account-cleanup'
import {
  journalCleanup,
  PENDING_LOCAL_ACCOUNT_CLEANUP_KEY as JOURNAL,
} from '@/shell/cleanup-journal'
import { damage } from '@/store/damaged-file.fixture'
import { ACCOUNT_DIRECTORIES } from '@/store/image-uris'
import { clearCurrentUser, getCurrentUserId, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { withDatabase } from '@/store/record-copies'

const documents = files.documentDirectory
/** How many more changes the phone makes before the app is killed. */
let changesLeft = Infinity
const killable =
  <Args extends unknown[]>(change: (...args: Args) => Promise<void>) =>
  async (...args: Args) => {
    if (changesLeft <= 0) throw new Error('KILLED')
    changesLeft -= 1
    return change(...args)
  }
keyValue.set = killable(keyValue.set)
keyValue.remove = killable(keyValue.remove)
files.remove = killable(files.remove)
databases.delete = killable(databases.delete)

/** Signs an account in, with something of it in every place and a record that names these files. */
async function fillAccount(userId: string, uris: string[] = []) {
  setCurrentUser(userId)
  const db = await getDb()
  for (const uri of uris) {
    await db.run('INSERT INTO lab_reports (id, image_uri) VALUES (?, ?)', [uri, uri])
    const recording = 'INSERT INTO consult_recordings (id, recorded_at, audio_uri) VALUES (?, ?, ?)'
    await db.run(recording, [uri, '2026-03-01', uri])
  }
  await (await databases.open(`tidewell_${userId}.db.before-schema-v17.bak`)).close()
  for (const directory of ACCOUNT_DIRECTORIES)
    await files.writeText(`${documents}${directory}/${userId}/deep/photo.jpg`, '')
  await keyValue.set(`personal_info_local_v1:${userId}`, '{}')
}

async function listFiles(directory = documents): Promise<string[]> {
  const places = (await files.list(directory)).map((name) => `${directory}${name}`)
  const found = places.map(async (place) =>
    (await files.info(place))?.kind === 'file' ? [place] : listFiles(`${place}/`),
  )
  return (await Promise.all(found)).flat()
}

const listPhone = async () =>
  [await listFiles(), await databases.list(), await keyValue.keys()].flat().sort()

beforeEach(async () => {
  changesLeft = Infinity
  provideOpeningSteps(simpleOpeningSteps)
  clearKeyValue()
  emptyFiles()
  resetNotifications()
  await notifications.schedule({
    identifier: 'orivane-med-reminder:daily:8:0',
    title: 'Medication',
    body: 'Plaquenil',
    data: { screen: 'today' },
    channelId: 'record-reminders',
    trigger: { type: 'daily', hour: 8, minute: 0 },
  })
  await fillAccount('ana_2')
  clearCurrentUser()
})

it('removes an account whose record is damaged, with the photos that it still names', async () => {
  const own = `${documents}photos/own.jpg`
  await files.writeText(own, '')
  const before = await listPhone()
  await fillAccount('ben', [own])
  clearCurrentUser()
  const tables = await withDatabase('tidewell_ben.db', (db) =>
    db.all<{ page: number }>(
      "SELECT rootpage - 1 AS page FROM sqlite_master WHERE name = 'consult_recordings'",
    ),
  )
  await damage('tidewell_ben.db', tables[0]!.page)
  await deleteLocalAccountData('ben')
  expect(await listPhone()).toEqual(before.filter((place) => place !== own))

  await fillAccount('ben')
  clearCurrentUser()
  await damage('tidewell_ben.db', 0)
  await deleteLocalAccountData('ben')
  expect(await databases.list()).not.toContain('tidewell_ben.db')
})

it('removes all of an account and nothing of another one', async () => {
  const shared = `${documents}photos/both.jpg`
  await files.writeText(shared, '')
  await fillAccount('ben', [shared])
  const others = await listPhone()

  const own = ['photos/ana.jpg', 'lab-reports/a b.jpg', 'consult-recordings/ana.m4a']
  for (const path of own) await files.writeText(documents + encodeURI(path), '')
  const earlierInstall = 'file:///var/mobile/1234/Documents/photos/ana.jpg'
  const named = [earlierInstall, ...own.slice(1).map((path) => documents + encodeURI(path))]
  await fillAccount('ana', [shared, ...named])
  for (const name of ['deleted-report.png', 'report.jpg', 'report.png'])
    await files.writeText(`${documents}lab-reports/${name}`, 'photo')
  const db = await getDb()
  await db.run("INSERT INTO lab_reports (id, server_id) VALUES ('report', 'report')")
  await db.run(`INSERT INTO local_materials
      (kind, source_id, state, original_json, draft_json, created_at, updated_at)
    VALUES ('lab_report', 'deleted-report', 'deleted', '{}', '{}', '', '')`)
  await keyValue.set('visit_reminder_settings_v1', '{}')
  await keyValue.set('nextVisitDate', '2026-04-01')

  await Promise.all([deleteLocalAccountData('ana'), deleteLocalAccountData(' ana ')])

  expect(await listPhone()).toEqual(others)
  expect(getCurrentUserId()).toBeNull()
  expect(await notifications.scheduled()).toEqual([])
})

it('clears the cache, where uncovered photos lie, but for what another account shows', async () => {
  const [photo, copy, daily, beside] = [
    'pictures/photo.jpg',
    'privacy-redacted-1.png',
    'ImagePicker/daily 1.jpg',
    'ImagePicker/photo.jpg',
  ].map((path) => files.cacheDirectory + encodeURI(path))
  for (const uri of [photo!, copy!, daily!, beside!]) await files.writeText(uri, 'photo')
  await fillAccount('ben', [daily!])
  await fillAccount('ana', [photo!])
  await deleteLocalAccountData('ana')
  expect((await listFiles(files.cacheDirectory)).map(encodeURI)).toEqual([daily])
})

it('finishes at the next start, wherever the app was killed', async () => {
  const others = await listPhone()
  const image = `${documents}photos/ana.jpg`
  for (let changes = 1, isWhole = false; !isWhole; changes++) {
    await files.writeText(image, '')
    await fillAccount('ana', [image])
    changesLeft = changes
    isWhole = await deleteLocalAccountData('ana').then(
      () => true,
      () => false,
    )
    changesLeft = Infinity
    clearCurrentUser()
    expect(await resumePendingLocalAccountDataCleanup()).toBe(isWhole ? 0 : 1)
    expect(await listPhone(), `after ${changes} changes`).toEqual(others)
    expect(getCurrentUserId()).toBeNull()
  }
})

it('removes an account from a full disk, which takes no journal', async () => {
  const others = await listPhone()
  await fillAccount('ana')
  const set = vi.spyOn(keyValue, 'set').mockRejectedValue(new Error('disk full'))
  await deleteLocalAccountData('ana')
  set.mockRestore()
  expect(await listPhone()).toEqual(others)
})

it('forgets none of two accounts that are journalled at once', async () => {
  const entry = { consultAudioUris: [], imageUris: [], audioDiscoveryComplete: true }
  await Promise.all(['ana', 'ben'].map((userId) => journalCleanup({ ...entry, userId })))
  expect(await resumePendingLocalAccountDataCleanup()).toBe(2)
})

it('leaves reminders alone when it resumes: they may be those of the next person', async () => {
  await keyValue.set(JOURNAL, JSON.stringify([{ userId: 'ana' }]))
  await keyValue.set('nextVisitDate', '2026-04-01')
  expect(await resumePendingLocalAccountDataCleanup()).toBe(1)
  expect(await notifications.scheduled()).toHaveLength(1)
  expect(await keyValue.get('nextVisitDate')).toBe('2026-04-01')
})

it('finds the images of an account that an earlier version began to remove', async () => {
  const others = await listPhone()
  const image = `${documents}photos/ana.jpg`
  await files.writeText(image, '')
  await fillAccount('ana', [image])
  clearCurrentUser()
  const entry = { userId: 'ana', consultAudioUris: [], audioDiscoveryComplete: true }
  await keyValue.set(JOURNAL, JSON.stringify([entry]))
  expect(await resumePendingLocalAccountDataCleanup()).toBe(1)
  expect(await listPhone()).toEqual(others)
})

it('deletes nothing but files, and none that a URI reaches by a detour', async () => {
  const victim = 'cloud-restored/ana_2/deep/photo.jpg'
  const deepRecording = `${documents}consult-recordings/deep/ana_2.m4a`
  for (const uri of [deepRecording, `${documents}photos/ana_2.jpg`]) await files.writeText(uri, '')
  const before = await listPhone()
  const detours = [
    `${documents}photos/../${victim}`,
    `${documents}photos/%2e%2e/${victim}`,
    `${documents}photos/%252e%252e%252f${encodeURIComponent(victim)}`,
    `${documents}consult-recordings/..%5c${victim}`,
    documents + victim,
    deepRecording,
    `${documents}photos`,
    `${documents}photos/`,
    documents,
  ]
  await fillAccount('ana', detours)
  clearCurrentUser()
  const entry = { consultAudioUris: detours, imageUris: detours, audioDiscoveryComplete: true }
  const entries = ['ana', '../ana_2', ''].map((userId) => ({ userId, ...entry }))
  await keyValue.set(JOURNAL, JSON.stringify([...entries, null, 7]))
  expect(await resumePendingLocalAccountDataCleanup()).toBe(1)
  expect(await listPhone()).toEqual(before)
})

it('finishes the other accounts when one resists', async () => {
  await fillAccount('ana')
  clearCurrentUser()
  const broken = await databases.open('tidewell_broken.db')
  await broken.exec('CREATE TABLE photos (uri)')
  await keyValue.set(JOURNAL, JSON.stringify([{ userId: 'broken' }, { userId: 'ana' }]))

  expect(await resumePendingLocalAccountDataCleanup()).toBe(1)
  expect(JSON.parse((await keyValue.get(JOURNAL))!)).toMatchObject([{ userId: 'broken' }])
  await broken.close()
  expect(await resumePendingLocalAccountDataCleanup()).toBe(1)
  expect(await keyValue.get(JOURNAL)).toBeNull()
})

it('never works on an account while another one is signed in', async () => {
  await fillAccount('ana')
  const before = await listPhone()
  await expect(deleteLocalAccountData('ana_2')).rejects.toThrow('USER_MISMATCH')
  await expect(deleteLocalAccountData('../ana')).rejects.toThrow('USER_INVALID')
  await keyValue.set(JOURNAL, JSON.stringify([{ userId: 'ana_2' }]))
  expect(await resumePendingLocalAccountDataCleanup()).toBe(0)
  await keyValue.remove(JOURNAL)
  expect(await listPhone()).toEqual(before)
})
