import { expect, test } from 'vitest'
import { fileCases } from '@/platform/files.cases'
import { type FileCalls, makeFiles } from '@/platform/local-files'
import { outcome } from '@/platform/test-case'

test.each(fileCases)('files: $name', async (line) => {
  expect(await outcome(line)).toEqual(line.gives)
})

test('half a file never takes the place of a good one', async () => {
  const disk = new Map([['file:///documents/photo', new Uint8Array(9)]])
  const roomLeft = 4
  const files = makeFiles({
    documentDirectory: 'file:///documents/',
    cacheDirectory: 'file:///cache/',
    async info(uri) {
      const bytes = disk.get(uri)
      return bytes ? { kind: 'file', size: bytes.length, modifiedMs: 0 } : null
    },
    async makeDirectory() {},
    async write(uri, bytes) {
      disk.set(uri, (bytes as Uint8Array).slice(0, roomLeft))
    },
    async remove(uri) {
      disk.delete(uri)
    },
  } as Partial<FileCalls> as FileCalls)

  const writing = files.writeBytes('file:///documents/photo', new Uint8Array(9).fill(1))
  await expect(writing).rejects.toThrow('FILE_NOT_WHOLE')
  expect([...disk]).toEqual([['file:///documents/photo', new Uint8Array(9)]])
})
