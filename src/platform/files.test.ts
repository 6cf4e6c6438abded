import { expect, test } from 'vitest'
import { fileCases } from '@/platform/files.cases'
import { outcome } from '@/platform/test-case'

test.each(fileCases)('files: $name', async (line) => {
  expect(await outcome(line)).toEqual(line.gives)
})
