import { expect, test, vi } from 'vitest'
import { liveWithThreePhones } from '@/backup-sync/records/lives/three-phones.fixture'
import { createPhoneApi } from '@/backup-sync/records/phones.fixture'

vi.mock(import('@/backup-sync/records/record-sync-api'), async (original) => ({
  ...(await original()),
  createRecordSyncApi: () => createPhoneApi(),
}))

/** Many more can be run by hand: LIVES=400 SEED=1000. */
const { LIVES = 8, SEED = 1 } = process.env
const seeds = Array.from({ length: Number(LIVES) }, (_, index) => index + Number(SEED))

test.for(seeds)('three phones end alike, and nothing is lost: life %i', async (seed) => {
  expect(await liveWithThreePhones(seed)).toEqual([])
})

test.for(seeds)('they end alike when the service has lost its rows: life %i', async (seed) => {
  expect(await liveWithThreePhones(seed, true)).toEqual([])
})
