import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { INDICATOR_CATALOG, INDICATOR_CATALOG_SHA256 } from '@/indicators/indicator-catalog'

test('the digest is that of the catalogue', () => {
  const digest = createHash('sha256').update(JSON.stringify(INDICATOR_CATALOG)).digest('hex')
  expect(INDICATOR_CATALOG_SHA256).toBe(digest)
})

test('every indicator is told apart by its key and by either name', () => {
  for (const name of ['key', 'displayNameZh', 'displayNameEn'] as const) {
    expect(findRepeated(INDICATOR_CATALOG.map((entry) => entry[name]))).toEqual([])
  }
})

test('a printed name belongs to one indicator, but for those that blood and urine share', () => {
  const shared = findRepeated(INDICATOR_CATALOG.flatMap(({ aliases }) => aliases))
  expect(shared.sort()).toEqual(
    ['抗双链DNA抗体', '白细胞', '白细胞计数', 'RBC', '红细胞', '红细胞计数']
      .concat('GLU', 'Glucose', '葡萄糖')
      .sort(),
  )
})

test('the list stands in its order of choice', () => {
  const places = INDICATOR_CATALOG.map(({ sortOrder }) => sortOrder)
  expect(places).toEqual([...places].sort((a, b) => a - b))
})

function findRepeated(texts: string[]) {
  return texts.filter((text, index) => texts.indexOf(text) !== index)
}
