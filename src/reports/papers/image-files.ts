import { isRequestFailure } from '@/account/api-client'
import { API_BASE_URL } from '@/account/service-address'
import { tokenStorage } from '@/account/token-storage'
import { downloadImageFile } from '@/account/transfer-queues'
import { files } from '@/platform/files'
import { reportsApi } from '@/reports/papers/reports-api'
import { type AccountSession, assertAccountSession } from '@/store/account-session'

const extensions = ['jpg', 'jpeg', 'png', 'webp', 'heic', 'heif']

/** The ending of an image's address as it is written there; "jpg" for one that tells none. */
export function imageExtension(address: string): string {
  const ending = /\.(\w+)$/.exec(address)?.[1] ?? ''
  return extensions.includes(ending.toLowerCase()) ? ending : 'jpg'
}

export async function holdsFile(uri: string): Promise<boolean> {
  return Boolean((await files.info(uri))?.size)
}

/**
 * An id that the service gave, as a part of a file's name. Plain ids stay as they are, for they name files that
 * exist already. Others are written without "%", which whoever reads the file's URI might decode once too often.
 */
export function idInFileName(id: string): string {
  const encode = (unit: string) => `=${unit.charCodeAt(0).toString(16).padStart(4, '0')}`
  return id.replace(/[^\w.:-]/g, encode)
}

/** Where the images of saved lab reports stay, those of all accounts together. */
export const REPORT_IMAGES = `${files.documentDirectory}lab-reports/`

/** What sync has brought stays where it is: moved, it would be sent again. */
export const isInPlace = (uri: string) =>
  uri.startsWith(REPORT_IMAGES) || uri.includes('/record-sync-assets/')

export function reportImageUri(reportId: string, extension: string): string {
  const name = `${idInFileName(reportId)}.${extension.toLowerCase()}`
  return REPORT_IMAGES + encodeURIComponent(name)
}

export async function findArchivedImageForReport(reportId: string): Promise<string | null> {
  for (const extension of extensions) {
    const uri = reportImageUri(reportId, extension)
    if (await holdsFile(uri)) return uri
  }
  return null
}

/** All images that lie under one of these ids. */
export async function findImagesOfReports(reportIds: readonly string[]): Promise<string[]> {
  const names = new Set(reportIds.map(idInFileName))
  const stored = await files.list(REPORT_IMAGES)
  return stored
    .filter((name) => names.has(name.replace(/\.\w+$/, '')))
    .map((name) => REPORT_IMAGES + encodeURIComponent(name))
}

/**
 * The path of an image that the service names. Any other address is refused: the access token goes along,
 * and only the service itself may see it.
 */
export function reportImageSourcePath(address: string | null | undefined): string | null {
  if (!address) return null
  const url = URL.canParse(address, API_BASE_URL) ? new URL(address, API_BASE_URL) : null
  const isImage =
    url?.origin === new URL(API_BASE_URL).origin &&
    url.pathname.startsWith('/files/') &&
    !(url.username || url.password || url.search || url.hash)
  if (!isImage) throw new Error('REPORT_IMAGE_SOURCE_INVALID')
  return url.pathname
}

/** Asks the service where it keeps a report's image. */
export async function fetchReportImagePath(
  reportId: string,
  accountSession: AccountSession,
): Promise<string> {
  const { data: report } = await reportsApi.get(reportId, { accountSession })
  const path = reportImageSourcePath(report.imageUrl)
  if (!path) throw new Error('REPORT_IMAGE_SOURCE_MISSING')
  return path
}

/** Fetches an image of the service into a file; of the images that wait, those of priority 0 come first. */
export async function downloadReportSaveImage(
  sourcePath: string,
  to: string,
  session: AccountSession,
  { signal, priority = 0 }: { signal?: AbortSignal; priority?: 0 | 1 } = {},
) {
  const token = await tokenStorage.get()
  assertAccountSession(session)
  if (!token) throw new Error('REPORT_IMAGE_AUTH_MISSING')

  const address = new URL(API_BASE_URL).origin + sourcePath
  const options = { headers: { Authorization: `Bearer ${token}` }, signal }
  const { status, headers } = await downloadImageFile(address, to, options, priority).catch(
    (error: Error) => {
      throw new Error(failureCodes[error.message] ?? error.message, { cause: error })
    },
  )
  const saved = status === 200 ? await files.info(to) : null
  // Such as the sign-in page of a network, which answers in the service's place.
  const isPage = headers['content-type']?.startsWith('text/')
  if (saved?.size && !isPage) return
  if (saved) await files.remove(to)
  throw new Error('REPORT_IMAGE_DOWNLOAD_FAILED', { cause: status })
}

/** Whether the service has said that it has no such image, or no longer. */
export function isImageLost(error: unknown): boolean {
  if (isRequestFailure(error)) return isRequestFailure(error, 404) || isRequestFailure(error, 410)
  if (!(error instanceof Error)) return false
  return error.message === 'REPORT_IMAGE_SOURCE_MISSING' || [404, 410].includes(Number(error.cause))
}

const failureCodes: Record<string, string> = {
  NETWORK_ABORTED: 'REPORT_IMAGE_CANCELLED',
  NETWORK_TIMEOUT: 'REPORT_IMAGE_TIMEOUT',
  NETWORK_FAILED: 'REPORT_IMAGE_DOWNLOAD_FAILED',
}
