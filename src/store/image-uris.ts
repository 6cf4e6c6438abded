import { files } from '@/platform/files'

/** Directories of images under the documents directory. */
export const SHARED_DIRECTORIES = new Set([
  'local-image-archives',
  'medical-records',
  'medical-documents',
  'lab-reports',
  'photos',
])

/** The same, with one directory for each account in them. */
export const ACCOUNT_DIRECTORIES = new Set([
  'cloud-restored',
  'submitted-materials',
  'manual-timeline-records',
  'record-sync',
  'record-sync-assets',
  'legacy-recovered',
  'daily-record-photos',
  'local-material-images',
  'lost-photos',
])

const MOST_DECODINGS = 4

export function toFileSystemUri(path: string) {
  return path.startsWith('/') ? `file://${path}` : path
}

/**
 * The URI to read a stored image from, or none when this account may not read it. The app's directories
 * move with updates of the system and of the app, so a stored URI may lead to where they once were.
 */
export function normalizeLegacyImageUri(
  storedUri: string | null | undefined,
  userId: string | null | undefined,
) {
  if (!storedUri) return null
  if (!storedUri.startsWith('file:')) return storedUri
  if (!userId) return null

  const cached = pathUnderCache(storedUri)
  if (cached && isReadablePath(cached, userId)) return storedUri

  const relativePath = legacyImageRelativePath(storedUri, userId)
  if (!relativePath) return null
  return files.documentDirectory + relativePath.split('/').map(encodeURIComponent).join('/')
}

/** The image's path under the documents directory, when images of this account may lie there. */
export function legacyImageRelativePath(
  storedUri: string | null | undefined,
  userId: string | null | undefined,
) {
  const path = storedUri ? pathUnderDocuments(storedUri) : null
  return path && userId && isImagePath(path, userId) ? path : null
}

/** The path under the documents directory, the present one or that of an earlier install. */
export function pathUnderDocuments(uri: string) {
  const path = pathOfUri(uri)
  return pathUnder(files.documentDirectory, path) ?? pathUnderEarlierDocuments(path)
}

export const pathUnderCache = (uri: string) => pathUnder(files.cacheDirectory, pathOfUri(uri))

function pathOfUri(uri: string) {
  const [, authority = '', rest = ''] = /^file:(?:\/\/([^/]*))?(.*)$/s.exec(uri) ?? []
  if (authority && authority.toLowerCase() !== 'localhost') return null
  const path = decodeWhole(rest.replace(/[?#].*$/s, ''))
  return path?.startsWith('/') && !path.split('/').some(leadsElsewhere) ? path : null
}

/** Text that is still encoded after several rounds hides something, for example a way upwards. */
function decodeWhole(text: string) {
  try {
    for (let decodings = 0; decodings <= MOST_DECODINGS; decodings++) {
      const decoded = decodeURIComponent(text)
      if (decoded === text) return text
      text = decoded
    }
  } catch {
    // A malformed escape: no path that the app has ever stored.
  }
  return null
}

function leadsElsewhere(segment: string) {
  return segment === '.' || segment === '..' || segment.includes('\\')
}

function pathUnder(directoryUri: string, path: string | null) {
  const directory = pathOfUri(directoryUri)?.replace(/\/+$/, '')
  if (directory == null || !path?.startsWith(`${directory}/`)) return null
  return path.slice(directory.length + 1)
}

function pathUnderEarlierDocuments(path: string | null) {
  const [, relativePath] = /^.*\/Documents\/(.*)$/s.exec(path ?? '') ?? []
  return relativePath ?? null
}

function isImagePath(relativePath: string, userId: string) {
  const [directory = '', file] = relativePath.split('/')
  const holdsImages = SHARED_DIRECTORIES.has(directory) || ACCOUNT_DIRECTORIES.has(directory)
  return holdsImages && file !== undefined && isReadablePath(relativePath, userId)
}

function isReadablePath(relativePath: string, userId: string) {
  const segments = relativePath.split('/')
  const [directory = '', owner] = segments
  return !segments.includes('') && (!ACCOUNT_DIRECTORIES.has(directory) || owner === userId)
}
