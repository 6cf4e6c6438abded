import { expect, test } from 'vitest'
import { files } from '@/platform/files'
import {
  legacyImageRelativePath,
  normalizeLegacyImageUri,
  toFileSystemUri,
} from '@/store/image-uris'

const documents = files.documentDirectory
const cache = files.cacheDirectory
const earlier = 'file:///var/old-install/Documents/'
const encoded = (text: string, times: number): string =>
  times ? encoded(encodeURIComponent(text), times - 1) : text

test.each([
  ['its own place', `${documents}lab-reports/a.jpg`, 'lab-reports/a.jpg'],
  ['an earlier install', `${earlier}lab-reports/a.jpg?v=1`, 'lab-reports/a.jpg'],
  ['one slash', 'file:/old/Documents/photos/a.jpg', 'photos/a.jpg'],
  ['this device by name', 'file://LocalHost/Documents/photos/a.jpg', 'photos/a.jpg'],
  ['another host', 'file://host/Documents/photos/a.jpg', null],
  ['the account', `${earlier}daily-record-photos/ana/a.jpg`, 'daily-record-photos/ana/a.jpg'],
  ['another account', `${earlier}daily-record-photos/ben/a.jpg`, null],
  ['no image directory', `${earlier}SQLite/tidewell_ana.db`, null],
  ['a directory itself', `${earlier}photos`, null],
  ['a way upwards', `${earlier}photos/../SQLite/a.db`, null],
  ['a hidden way upwards', `${earlier}photos/${encoded('../a', 2)}`, null],
  ['a backslash', `${earlier}photos/..%5Ca.jpg`, null],
  ['encoded four times', `${earlier}photos/${encoded('a b.jpg', 4)}`, 'photos/a b.jpg'],
  ['encoded five times', `${earlier}photos/${encoded('a b.jpg', 5)}`, null],
  ['a malformed escape', `${earlier}photos/100%.jpg`, null],
])('a stored image of %s', (_, stored, relativePath) => {
  expect(legacyImageRelativePath(stored, 'ana')).toBe(relativePath)
  expect(normalizeLegacyImageUri(stored, 'ana')).toBe(
    relativePath && documents + relativePath.replace(' ', '%20'),
  )
  expect(normalizeLegacyImageUri(stored, null)).toBeNull()
})

test('a name that means something in a URI is encoded in the new one', () => {
  const stored = `${earlier}photos/${encodeURIComponent('a?b#c.jpg')}`
  expect(normalizeLegacyImageUri(stored, 'ana')).toBe(`${documents}photos/a%3Fb%23c.jpg`)
})

test('fresh pictures and those elsewhere are read where they are', () => {
  const uris = [`${cache}picker/a%20b.jpg`, `${cache}photos/ana/a.jpg`, `${cache}record-sync/ana/a`]
  for (const uri of [...uris, 'https://host/a.jpg', 'content://media/1']) {
    expect(normalizeLegacyImageUri(uri, 'ana')).toBe(uri)
  }
  expect(normalizeLegacyImageUri(`${cache}record-sync/ben/a`, 'ana')).toBeNull()
  expect(normalizeLegacyImageUri('https://host/a.jpg', null)).toBe('https://host/a.jpg')
  expect(normalizeLegacyImageUri('', 'ana')).toBeNull()
})

test('a path becomes a URI once', () => {
  expect(toFileSystemUri('/data/a')).toBe('file:///data/a')
  expect(toFileSystemUri('file:///data/a')).toBe('file:///data/a')
})
