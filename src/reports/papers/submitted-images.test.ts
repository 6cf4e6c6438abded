import { beforeEach, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import { emptyFiles, files } from '@/platform/files.node'
import { markLocalMaterialDeleted } from '@/reports/papers/material-store'
import {
  bindSubmittedMaterialImage,
  discardSubmittedMaterialImage,
  prepareSubmittedMaterialImage,
  submittedMaterialImageUri,
} from '@/reports/papers/submitted-images'
import { captureAccountSession, changeAccountSession } from '@/store/account-session'
import { getCurrentUserId } from '@/store/local-db'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const picked = `${files.cacheDirectory}picked.PDF`
let db: Database

beforeEach(async () => {
  emptyFiles()
  db = await openNewRecord()
  await files.writeText(picked, 'a letter')
})

const directory = () => `${files.documentDirectory}submitted-materials/${getCurrentUserId()}/`

test('what the person sends in is found under the id that its paper gets', async () => {
  const { id, uri } = await prepareSubmittedMaterialImage(picked)
  await files.remove(picked)
  expect(uri).toBe(`${directory()}${id}.PDF`)
  expect(await files.readText(uri)).toBe('a letter')
  await bindSubmittedMaterialImage(id, 'upload')
  await bindSubmittedMaterialImage('upload', 'upload')
  await bindSubmittedMaterialImage('upload', 'record')
  const ids = [id, 'upload', 'record']
  expect(await Promise.all(ids.map(submittedMaterialImageUri))).toEqual([null, null, uri])
})

test('a copy that was not sent goes, but none that has become the image of a paper', async () => {
  const session = captureAccountSession()
  const [unsent, arrived] = [
    await prepareSubmittedMaterialImage(picked),
    await prepareSubmittedMaterialImage(picked),
  ]
  await bindSubmittedMaterialImage(arrived.id, 'record')
  for (const copy of [unsent, arrived]) await discardSubmittedMaterialImage(copy, session)
  expect(await files.info(unsent.uri)).toBeNull()
  expect(await files.readText((await submittedMaterialImageUri('record'))!)).toBe('a letter')
})

test('it is not bound to a paper that was deleted meanwhile', async () => {
  const { id, uri } = await prepareSubmittedMaterialImage(picked)
  await db.transaction((tx) => markLocalMaterialDeleted('medical_record', 'record', tx))
  await bindSubmittedMaterialImage(id, 'record')
  expect(await submittedMaterialImageUri('record')).toBeNull()
  expect(await submittedMaterialImageUri(id)).toBe(uri)
})

test('nothing stays of an empty file, or of one whose account has changed', async () => {
  await files.writeText(`${picked}.txt`, '')
  await expect(prepareSubmittedMaterialImage(`${picked}.txt`)).rejects.toThrow(
    'LOCAL_MATERIAL_IMAGE_COPY_FAILED',
  )
  const place = directory()
  const preparing = prepareSubmittedMaterialImage(picked, captureAccountSession())
  changeAccountSession('ben')
  await expect(preparing).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
  expect(await files.list(place)).toEqual([])
  expect(await db.all('SELECT * FROM local_upload_assets')).toEqual([])
})
