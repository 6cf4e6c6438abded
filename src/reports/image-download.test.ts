import { expect, test, vi } from 'vitest'
import { reportImageSourcePath } from '@/reports/image-download'

vi.mock('@/account/service-address', () => ({ API_BASE_URL: 'https://service.example/v1' }))

test.each([
  [null, null],
  ['', null],
  ['/files/a.jpg', '/files/a.jpg'],
  ['https://service.example/files/a%20b.jpg', '/files/a%20b.jpg'],
])('%s is the image %s', (address, path) => {
  expect(reportImageSourcePath(address)).toBe(path)
})

test.each([
  'https://stranger.example/files/a.jpg',
  '//stranger.example/files/a.jpg',
  'https://service.example:444/files/a.jpg',
  'http://service.example/files/a.jpg',
  'https://me:secret@service.example/files/a.jpg',
  '/files/a.jpg?b',
  '/files/a.jpg#b',
  '/files/../auth/me',
  '/files/%2e%2e/auth/me',
  'files/a.jpg/../../auth/me',
  '/reports/1',
  'file:///files/a.jpg',
  'https://',
])('%s is refused', (address) => {
  expect(() => reportImageSourcePath(address)).toThrow('REPORT_IMAGE_SOURCE_INVALID')
})
