import { beforeEach, expect, test, vi } from 'vitest'
import { authApi } from '@/account/auth-api'
import { onRequest, requests, service } from '@/account/service.fixture'
import { newPicture } from '@/capture/captured-picture'
import { keepPicture, listLostPhotos } from '@/capture/lost-photos'
import { giveUpPicture, settleSentCopy } from '@/capture/sending/lost-answer'
import { createUploading } from '@/capture/sending/uploading'
import { answerAlert } from '@/platform/alerts.node'
import { cameraPhoto } from '@/platform/camera-photo.fixture'
import { passTime, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { emptyFiles, files } from '@/platform/files.node'
import { clearKeyValue } from '@/platform/key-value.node'
import { pictures } from '@/platform/pictures'
import {
  createLocalImageArchive,
  deleteLocalImageArchive,
  listLocalImageArchives,
} from '@/reports/papers/image-archive-store'
import { stopLocalMaterialSync } from '@/reports/papers/material-sync'
import { reportsApi } from '@/reports/papers/reports-api'
import { signInAnew } from '@/reports/papers/signed-in.fixture'
import { submittedMaterialImageUri } from '@/reports/papers/submitted-images'
import { captureAccountSession, changeAccountSession } from '@/store/account-session'
import { getCurrentUserId } from '@/store/local-db'

vi.mock('@/account/service-address', async () => ({
  API_BASE_URL: (await import('@/account/service.fixture')).service.url,
}))

const photo = `${files.cacheDirectory}photo.jpg`
const open = vi.fn<(path: string) => void>()
let db: Database

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  stopClock('2026-03-01T08:00:00Z')
  emptyFiles()
  clearKeyValue()
  open.mockReset()
  ;({ db } = await signInAnew())
  await files.writeBytes(photo, await cameraPhoto())
  return () => {
    stopLocalMaterialSync()
    vi.useRealTimers()
  }
})

const begin = (more = {}) =>
  createUploading({ ...newPicture(photo, 'camera'), returnToPrivacyPreview: true, ...more }, open)
type Uploading = ReturnType<typeof begin>

const agree = () => authApi.setAiProcessingConsent(true)
const stateOf = (uploading: Uploading) => uploading.getState().state
const uploads = () => requests().filter((request) => request === 'POST /upload')
/** Copies of photos that are kept to be sent. */
const copies = () =>
  files.list(`${files.documentDirectory}submitted-materials/${getCurrentUserId()}/`)

/** Lets the service read to its end, and the app ask for it. */
async function waitForResult() {
  passTime(3000)
  vi.advanceTimersByTime(2000)
  await vi.waitFor(() => expect(open).toHaveBeenCalled())
}

test('who has agreed needs no further press, and stands before the result', async () => {
  await agree()
  const uploading = begin()
  await uploading.start()
  expect(stateOf(uploading)).toMatchObject({ kind: 'processing', queue: { stage: 'queued' } })
  const { reportId } = stateOf(uploading) as { reportId: string }
  await waitForResult()
  expect(open.mock.calls).toEqual([[`/report/${reportId}`]])
  expect(await submittedMaterialImageUri(reportId)).toContain('submitted-materials')
})

test('nothing is sent before the person agrees, and what can’t be recorded is no agreement', async () => {
  const uploading = begin()
  await uploading.start()
  expect(uploading.getState().consent.isAsked).toBe(true)
  service.steer({ path: '/users/me/ai-processing-consent', times: 1, drop: 'request' })
  await uploading.agree()
  expect(uploading.getState().consent).toMatchObject({ isAsked: true, errorMessage: /无法记录/ })
  expect(uploads()).toEqual([])
  await uploading.agree()
  expect(stateOf(uploading).kind).toBe('processing')
})

test('a refusal for want of consent is looked into once, then the person is asked', async () => {
  await agree()
  const answer = { status: 428, body: { code: 'AI_PROCESSING_CONSENT_REQUIRED' } }
  service.steer({ path: '/upload', times: 1, answer })
  const lucky = begin()
  await lucky.start()
  expect(stateOf(lucky).kind).toBe('processing')
  service.steer({ path: '/upload', times: 2, answer })
  const asked = begin()
  await asked.start()
  expect(asked.getState().consent.isAsked).toBe(true)
  expect(uploads()).toHaveLength(4)
  await asked.agree()
  expect(stateOf(asked).kind).toBe('processing')
})

const listIsCutOff = { path: '/reports', drop: 'request' } as const
const imagesAreBusy = { path: '/files/*', answer: { status: 503 } } as const

test.each([
  ['the photo has arrived, and is not sent again', 'answer', listIsCutOff],
  ['the photo has arrived, though its image didn’t come at first', 'answer', imagesAreBusy],
  ['it never arrived, and is sent now', 'request', listIsCutOff],
] as const)('no answer comes, and a later try finds out that %s', async (_, drop, hindrance) => {
  await agree()
  service.steer({ path: '/upload', times: 1, drop })
  const uploading = begin()
  await uploading.start()
  expect(stateOf(uploading)).toMatchObject({ kind: 'error', code: 'ambiguous_upload' })
  service.steer({ ...hindrance, times: 1 })
  await uploading.send()
  expect(stateOf(uploading)).toMatchObject({ kind: 'error', code: 'ambiguous_upload' })
  await uploading.send()
  expect(stateOf(uploading).kind).toBe('processing')
  const { data: reports } = await reportsApi.list()
  expect(reports).toHaveLength(1)
  expect(await submittedMaterialImageUri(reports[0]!.id)).toContain('submitted-materials')
  expect(await copies()).toHaveLength(1)
})

test.each([
  ['an answer', null, false, []],
  ['a refusal', { answer: { status: 503 } }, true, []],
  ['the answer of a gateway that waited in vain', { answer: { status: 504 } }, true, [true]],
  ['an answer that names no report', { answer: { status: 200, body: {} } }, true, [true]],
  ['no answer, though it has arrived', { drop: 'answer' }, true, [false]],
  ['no answer, and it has not arrived', { drop: 'request' }, true, [true]],
] as const)('a photo that got %s: offered again? %s', async (_, fate, expected, onceKnown) => {
  await agree()
  const picture = await keepPicture(newPicture(photo, 'camera'))
  if (fate) service.steer({ path: '/upload', times: 1, ...fate })
  const uploading = begin(picture)
  await uploading.start()
  uploading.leave()
  const offered = await listLostPhotos()
  expect(offered.length > 0).toBe(expected)

  // What the Upload tab does with those whose answer got lost.
  const settled = []
  for (const { uri, note } of offered) {
    if (!note?.sentCopyId) continue
    await settleSentCopy(uri, note.sentCopyId, captureAccountSession())
    settled.push((await listLostPhotos()).length > 0)
  }
  expect(settled).toEqual(onceKnown)
})

test('of a photo that is given up before anybody knows whether it has arrived, no copy stays', async () => {
  await agree()
  const picture = await keepPicture(newPicture(photo, 'camera'))
  service.steer({ path: '/upload', times: 1, drop: 'request' })
  const uploading = begin(picture)
  await uploading.start()
  uploading.leave()
  expect(await copies()).toHaveLength(1)
  await giveUpPicture(picture.originalUri)
  expect([await copies(), await listLostPhotos()]).toEqual([[], []])
})

test('a second try sends the copy that is there, and says why the first one failed', async () => {
  await agree()
  service.steer({ path: '/upload', times: 1, answer: { status: 503, body: { message: '维护中' } } })
  const uploading = begin()
  await uploading.start()
  expect(stateOf(uploading)).toEqual({ kind: 'error', stage: 'uploading', message: '维护中' })
  await files.remove(photo)
  await uploading.send()
  expect(stateOf(uploading).kind).toBe('processing')
  expect(await copies()).toHaveLength(1)
})

test('whoever leaves before the photo is on its way has sent nothing, and no copy stays', async () => {
  await agree()
  const uploading = begin()
  const { toJpeg } = pictures
  vi.spyOn(pictures, 'toJpeg').mockImplementationOnce((...picture) => {
    uploading.leave()
    return toJpeg(...picture)
  })
  await uploading.start()
  expect([uploads(), await copies(), open.mock.calls]).toEqual([[], [], []])
})

test('whoever leaves while it is on its way finds the paper later, with its image', async () => {
  await agree()
  const uploading = begin()
  onRequest.mockImplementation(({ url }) => {
    if (url.endsWith('/upload')) uploading.leave()
  })
  await uploading.start()
  // Whoever stands on the Upload tab by then sees it come.
  expect(requests()).toContain('GET /reports')
  const kept = await db.all('SELECT id FROM local_upload_assets')
  const { data: reports } = await reportsApi.list()
  expect(reports).toHaveLength(1)
  expect(kept).toEqual(reports.map(({ id }) => ({ id })))
  expect(requests().filter((request) => request.includes('queue-status'))).toEqual([])
  expect(open).not.toHaveBeenCalled()
})

test('of answers that overlap, one opens the result, and none after another account signed in', async () => {
  await agree()
  const uploading = begin()
  await uploading.start()
  passTime(3000)
  vi.advanceTimersByTime(6000)
  await vi.waitFor(() => expect(open).toHaveBeenCalled())
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(open).toHaveBeenCalledTimes(1)

  const other = begin()
  await other.start()
  changeAccountSession('ben')
  passTime(3000)
  vi.advanceTimersByTime(2000)
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(open).toHaveBeenCalledTimes(1)
})

test('a photo put by unread goes once it is read, with what was written about it', async () => {
  await agree()
  const facts = { archiveDate: '2026-02-27', hospitalName: '云汀医院', departmentName: '风湿科' }
  const { id, imageUri } = await createLocalImageArchive({ sourceUri: photo, ...facts })
  let sent = ''
  onRequest.mockImplementation((request) => {
    if (request.url.endsWith('/upload'))
      void request
        .clone()
        .text()
        .then((text) => (sent = text))
  })
  service.steer({ path: '/upload', times: 1, reads: 'medical_record' })
  const uploading = begin({ ...newPicture(imageUri, 'album'), localArchiveId: id })
  await uploading.start()
  await waitForResult()
  expect(open.mock.calls[0]![0]).toMatch(/^\/medical-record\//)
  expect(sent).toMatch(/recordDate"\s+2026-02-27[^]+hospitalName"\s+云汀医院[^]+departmentName/)
  expect(await listLocalImageArchives()).toEqual([])
  expect(await files.info(imageUri)).toBeNull()
})

test('a photo put by is sent once, though the answer got lost and its screen was left', async () => {
  await agree()
  const facts = { archiveDate: '2026-02-27', hospitalName: '云汀医院' }
  const { id, imageUri } = await createLocalImageArchive({ sourceUri: photo, ...facts })
  service.steer({ path: '/upload', times: 1, drop: 'answer' })
  for (const expected of ['error', 'processing']) {
    const uploading = begin({ ...newPicture(imageUri, 'album'), localArchiveId: id })
    await uploading.start()
    expect(stateOf(uploading).kind).toBe(expected)
    uploading.leave()
  }
  expect(uploads()).toHaveLength(1)
})

test('the result opens also when the photo put by can’t be removed', async () => {
  await agree()
  const facts = { archiveDate: '2026-02-27', hospitalName: '云汀医院' }
  const { id, imageUri } = await createLocalImageArchive({ sourceUri: photo, ...facts })
  service.steer({ path: '/upload', times: 1, reads: 'medical_document' })
  const uploading = begin({ ...newPicture(imageUri, 'album'), localArchiveId: id })
  await uploading.start()
  await deleteLocalImageArchive(id)
  const told = answerAlert(0)
  await waitForResult()
  expect((await told).title).toBe('识别已完成')
  const [path] = open.mock.calls[0]!
  const documents = await db.all<{ id: string }>('SELECT id FROM medical_documents')
  expect(documents.map((document) => `/medical-document/${document.id}`)).toEqual([path])
})

test('a PDF goes as it is, and only with consent', async () => {
  const uploading = begin({ pdfName: 'letter.pdf' })
  await uploading.start()
  expect(uploads()).toEqual([])
  await uploading.agree()
  const [name] = await copies()
  const kept = `${files.documentDirectory}submitted-materials/${getCurrentUserId()}/${name}`
  expect(await files.readBytes(kept)).toEqual(await files.readBytes(photo))
})

test('what can’t be read says why', async () => {
  await agree()
  service.steer({ path: '/upload', times: 1, reads: 'image_too_blurry' })
  const uploading = begin()
  await uploading.start()
  passTime(3000)
  vi.advanceTimersByTime(2000)
  await vi.waitFor(() =>
    expect(stateOf(uploading)).toMatchObject({ kind: 'error', code: 'ocr', message: /更清晰/ }),
  )
  expect(open).not.toHaveBeenCalled()
})
