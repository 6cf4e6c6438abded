import { expect, test, vi } from 'vitest'
import { idInFileName, reportImageSourcePath } from '@/reports/papers/image-files'
import { materialPath } from '@/reports/papers/reports-api'

vi.mock('@/account/service-address', () => ({ API_BASE_URL: 'https://service.example/v1' }))

test.each([
  ['clx0-A_1.b:2', 'clx0-A_1.b%3A2', 'clx0-A_1.b:2'],
  ['../auth/me', '..%2Fauth%2Fme', '..=002fauth=002fme'],
  ['a=b?c#d', 'a%3Db%3Fc%23d', 'a=003db=003fc=0023d'],
  ['报告', '%E6%8A%A5%E5%91%8A', '=62a5=544a'],
])('the id %s is %s in an address and %s in a file name', (id, inAddress, inFileName) => {
  expect(materialPath('medical_record', id)).toBe(`/medical-records/${inAddress}`)
  expect(idInFileName(id)).toBe(inFileName)
})

test.each(['', '.', '..'])('the id "%s" is refused', (id) => {
  expect(() => materialPath('lab_report', id)).toThrow('SERVICE_ID_REFUSED')
})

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
