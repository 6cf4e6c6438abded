import { digest } from '@/platform/digest'
import { hashUnchanged } from '@/platform/file-hash'
import { files } from '@/platform/files'
import type { TestCase } from '@/platform/test-case'

const { documentDirectory: documents, cacheDirectory: cache } = files
const room = `${documents}cases/`
const note = `${room}a/b/note.txt`
const bytes = Uint8Array.from({ length: 100_000 }, (_, index) => index % 251)

/** Each starts where the one before it ended. */
export const fileCases: TestCase[] = [
  {
    name: 'starts without the directory',
    async run() {
      await files.remove(room)
      return [await files.info(room), await files.list(room)]
    },
    gives: [null, []],
  },
  {
    name: 'writes a text with the directories above it and reads it back',
    async run() {
      await files.writeText(note, '狼疮 日记')
      const found = await files.info(note)
      return [await files.readText(note), found?.kind, found?.size, found!.modifiedMs > 1e12]
    },
    gives: ['狼疮 日记', 'file', 13, true],
  },
  {
    name: 'replaces a longer text whole',
    async run() {
      await files.writeText(note, 'short')
      return files.readText(note)
    },
    gives: 'short',
  },
  {
    name: 'reads a part of a file, up to its end',
    async run() {
      await files.writeBytes(`${room}bytes`, bytes)
      const end = await files.readBytes(`${room}bytes`, 99_998, 10)
      const middle = await files.readBytes(`${room}bytes`, 251, 3)
      const past = await files.readBytes(`${room}bytes`, 200_000, 3)
      return [[...end], [...middle], past.length, (await files.readBytes(`${room}bytes`)).length]
    },
    gives: [[100, 101], [0, 1, 2], 0, 100_000],
  },
  {
    name: 'hashes texts, bytes and files alike',
    async run() {
      const file = await digest.sha256File(`${room}bytes`)
      return [await digest.sha256('狼疮'), file === (await digest.sha256(bytes)), file]
    },
    gives: [
      'ff994a0ef7d14c759f9e3bc6dad1ed76d4a568c00a1dc3147dc10f3d6b398124',
      true,
      'cd2df694e424bc7968cc37f47751019e5ca0cd1bdf2e479ea537c3a1c32ee1aa',
    ],
  },
  {
    name: 'refuses the hash of a file that was written to meanwhile',
    run: () =>
      hashUnchanged(note, async (uri) => {
        await files.writeText(uri, 'longer')
        return 'hash'
      }),
    gives: 'fails: LOCAL_ASSET_CHANGED_DURING_HASH',
  },
  {
    name: 'copies and moves over what stands there',
    async run() {
      await files.writeText(note, 'short')
      await files.writeText(`${room}one`, 'one')
      await files.copy(note, `${room}one`)
      await files.writeText(`${room}two`, 'two')
      await files.move(`${room}one`, `${room}new/two`)
      await files.move(`${room}new/two`, `${room}two`)
      return [await files.readText(`${room}two`), (await files.list(room)).sort()]
    },
    gives: ['short', ['a', 'bytes', 'new', 'two']],
  },
  {
    name: 'moves from one of its directories into the other',
    async run() {
      await files.writeText(`${cache}three`, 'three')
      await files.move(`${cache}three`, `${room}two`)
      return [await files.readText(`${room}two`), await files.info(`${cache}three`)]
    },
    gives: ['three', null],
  },
  {
    name: 'leaves the target alone when the source is missing',
    async run() {
      const codes: string[] = []
      for (const action of [files.copy, files.move]) {
        await action(`${room}missing`, note).catch((error: Error) => codes.push(error.message))
      }
      return [codes, await files.readText(note)]
    },
    gives: [['FILE_NOT_FOUND', 'FILE_NOT_FOUND'], 'short'],
  },
  {
    name: 'takes names that need encoding',
    async run() {
      await files.writeText(`${room}new/${encodeURIComponent('a #1 100%.txt')}`, 'x')
      return files.list(`${room}new/`)
    },
    gives: ['a #1 100%.txt'],
  },
  {
    name: 'refuses to write and remove outside its two directories',
    async run() {
      const uris = [
        documents,
        cache,
        `${room}../../x`,
        `${room}%2e%2e/x`,
        `${room}%252e%252e/x`,
        `${room}a%2f..%2f..%2f..%2fx`,
        `${documents.slice(0, -1)}-of-another/x`,
        'file:///etc/passwd',
        'file://host/x',
        'https://example.org/x',
        '/tmp/x',
      ]
      const accepted: string[] = []
      for (const uri of uris) {
        const actions = [
          () => files.remove(uri),
          () => files.writeText(uri, 'x'),
          () => files.copy(note, uri),
          () => files.move(note, uri),
          () => files.download('http://127.0.0.1:1/', uri),
        ]
        for (const action of actions) {
          const code = await action().then(
            () => 'done',
            (error: Error) => error.message,
          )
          if (code !== 'FILE_URI_REFUSED') accepted.push(`${uri} ${code}`)
        }
      }
      return accepted
    },
    gives: [],
  },
  {
    name: 'removes a directory with all in it, and leaves nothing half written behind',
    async run() {
      await files.remove(room)
      await files.remove(room)
      return [await files.info(note), await files.list(`${documents}parts/`)]
    },
    gives: [null, []],
  },
  {
    name: 'cannot read what is not there',
    run: () => files.readText(note),
    gives: 'fails: FILE_NOT_FOUND',
  },
]
