import { expect, test } from 'vitest'
import { loadTraditional, toTraditional, toTraditionalText } from '@/ui/to-traditional'

test('texts change at any depth; keys, other values and the original stay', async () => {
  const document = {
    时间线: '时间线',
    parts: [{ important: true, text: '重试' }, 7, null, undefined],
  }
  expect(toTraditional(document), 'before the table is there').toEqual(document)

  expect(await loadTraditional()).toBe(true)
  expect(toTraditional(document)).toEqual({
    时间线: '時間線',
    parts: [{ important: true, text: '重試' }, 7, null, undefined],
  })
  expect(document.时间线).toBe('时间线')
  expect(toTraditionalText('constructor')).toBe('constructor')
})
