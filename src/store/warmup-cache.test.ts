import { beforeEach, expect, test } from 'vitest'
import { publishLegacyRecovery } from '@/store/legacy-recovery-status'
import { createWarmupCache } from '@/store/warmup-cache'

let account: string | null
let answers: { input: string; resolve: (text: string) => void; reject: (error: Error) => void }[]

beforeEach(() => {
  account = 'ana'
  answers = []
})

const makeCache = () =>
  createWarmupCache({
    getScopeKey: () => account,
    load: (input: string) =>
      new Promise<{ text: string }>((resolve, reject) => {
        answers.push({ input, resolve: (text) => resolve({ text }), reject })
      }),
  })

/** Gives waiting work the time to go on to its next load. */
const settle = () => new Promise((resolve) => setTimeout(resolve))

async function makeWarmCache(text: string) {
  const cache = makeCache()
  const load = cache.get('warm')
  answers.pop()!.resolve(text)
  await load
  return cache
}

test('all who ask share one load, and see the old value while a forced one runs', async () => {
  const cache = makeCache()
  const asked = [cache.get('first'), cache.get('second')]
  expect(answers.map((answer) => answer.input)).toEqual(['first'])
  expect(cache.peek()).toBeNull()
  expect(cache.update(() => ({ text: 'too early' }))).toBeNull()
  answers[0]!.resolve('a')
  expect(await Promise.all(asked)).toEqual([{ text: 'a' }, { text: 'a' }])

  const reload = cache.get('again', { force: true })
  expect(cache.peek()).toEqual({ text: 'a' })
  answers[1]!.resolve('b')
  await reload
  expect(cache.peek()).toEqual({ text: 'b' })
  cache.clear()
  expect(cache.peek()).toBeNull()
})

test('another account neither sees the value nor gets it from a load under way', async () => {
  const cache = await makeWarmCache('of ana')
  const reload = cache.get('', { force: true })
  account = 'ben'
  expect(cache.peek()).toBeNull()
  const ofBen = cache.get('')
  expect(cache.peek()).toBeNull()
  answers[0]!.resolve('of ana')
  answers[1]!.resolve('of ben')
  await expect(reload).rejects.toThrow('LOCAL_READ_SCOPE_CHANGED')
  expect(await ofBen).toEqual({ text: 'of ben' })
})

test('rows recovered during a load are read again, three loads at most', async () => {
  const cache = makeCache()
  const load = cache.get('')
  publishLegacyRecovery('ana')
  answers[0]!.resolve('before')
  await settle()
  answers[1]!.resolve('after')
  expect(await load).toEqual({ text: 'after' })
  expect(cache.peek()).toEqual({ text: 'after' })

  publishLegacyRecovery('ana')
  expect(cache.peek()).toBeNull()
  const disturbed = cache.get('')
  disturbed.catch(() => {})
  for (const index of [2, 3, 4]) {
    publishLegacyRecovery('ana')
    answers[index]!.resolve('too old')
    await settle()
  }
  await expect(disturbed).rejects.toThrow('LOCAL_READ_SCOPE_CHANGED')
  expect(answers).toHaveLength(5)
})

test('a value outlives the failure of every reload, and is given to those who ask', async () => {
  const cache = await makeWarmCache('a')
  const reloads = [cache.get('', { force: true }), cache.get('', { force: true })]
  for (const answer of answers) answer.reject(new Error('unreadable'))
  for (const reload of reloads) await expect(reload).rejects.toThrow('unreadable')
  expect(cache.peek()).toEqual({ text: 'a' })
  expect(await cache.get('')).toEqual({ text: 'a' })

  const cold = makeCache()
  const load = cold.get('')
  answers.at(-1)!.reject(new Error('unreadable'))
  await expect(load).rejects.toThrow('unreadable')
  expect(cold.peek()).toBeNull()
})

test('a change by the person is not undone by a load that began before it', async () => {
  const cache = await makeWarmCache('a')
  const reload = cache.get('', { force: true })
  expect(cache.update(({ text }) => ({ text: `${text}, changed` }))).toEqual({ text: 'a, changed' })
  answers[0]!.resolve('a')
  await reload
  expect(cache.peek()).toEqual({ text: 'a, changed' })
  expect(await cache.get('')).toEqual({ text: 'a, changed' })
})
