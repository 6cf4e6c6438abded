import { readFileSync, writeFileSync } from 'node:fs'
import { withDatabase } from '@/store/record-copies'

const PAGE = 4096

/** Writes over part of a closed file; from the first page on, nothing of it can be read. */
export async function damage(name: string, fromPage: number, toPage = fromPage + 1) {
  await changeFile(name, (bytes) => bytes.fill(0x5a, fromPage * PAGE, toPage * PAGE))
}

/** Changes the bytes of a closed file that is whole. */
export async function changeFile(name: string, change: (bytes: Buffer) => Buffer) {
  await withDatabase(name, (db) => db.exec('PRAGMA journal_mode = DELETE'))
  const path = await pathOf(name)
  writeFileSync(path, change(readFileSync(path)))
}

export const readFile = async (name: string) => readFileSync(await pathOf(name))

const pathOf = (name: string) =>
  withDatabase(name, async (db) => (await db.first<{ file: string }>('PRAGMA database_list'))!.file)
