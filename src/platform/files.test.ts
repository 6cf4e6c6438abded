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

test('nothing is renamed from one directory into the other, which some phones refuse', async () => {
  const file = { kind: 'file', size: 1, modifiedMs: 0 } as const
  const renamed: string[] = []
  const files = makeFiles({
    documentDirectory: 'file:///documents/',
    cacheDirectory: 'file:///cache/',
    info: async () => file,
    async makeDirectory() {},
    async copy() {},
    async remove() {},
    rename: async (from, to) => void renamed.push(...[from, to].map((uri) => uri.split('/')[3]!)),
  } as Partial<FileCalls> as FileCalls)

  await files.copy('file:///cache/photo', 'file:///documents/photo')
  await files.move('file:///cache/photo', 'file:///documents/photo')
  await files.move('file:///documents/photo', 'file:///cache/photo')
  expect(renamed.join()).toBe('documents,documents,documents,documents,cache,cache')
})
