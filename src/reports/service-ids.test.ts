import { expect, test } from 'vitest'
import { idInAddress, idInFileName } from '@/reports/service-ids'

test.each([
  ['clx0-A_1.b:2', 'clx0-A_1.b%3A2', 'clx0-A_1.b:2'],
  ['../auth/me', '..%2Fauth%2Fme', '..=002fauth=002fme'],
  ['a=b?c#d', 'a%3Db%3Fc%23d', 'a=003db=003fc=0023d'],
  ['报告', '%E6%8A%A5%E5%91%8A', '=62a5=544a'],
])('%s is %s in an address and %s in a file name', (id, inAddress, inFileName) => {
  expect([idInAddress(id), idInFileName(id)]).toEqual([inAddress, inFileName])
})

test.each(['', '.', '..'])('"%s" is refused', (id) => {
  expect(() => idInAddress(id)).toThrow('SERVICE_ID_REFUSED')
  expect(() => idInFileName(id)).toThrow('SERVICE_ID_REFUSED')
})
