/*
 * Checks how stars fare when trends are toggled, joined, parted and pruned, on a record opened
 * anew before each test. Tests write through the favourites functions or straight into one of the
 * two places where the list lies, then compare what is read back. `ana` holds the current
 * account's id and `requestBackup` counts the backup requests for it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { keyValue } from '@/platform/key-value'
import { captureAccountSession } from '@/store/account-session'
import { subscribeCloudBackupSyncRequests } from '@/store/backup-signals'
import { clearCurrentUser, getCurrentUserId } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'
import { readSyncPreference, writePreference } from '@/store/sync-preferences'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import {
  createUserMetric,
  deleteCustomUserMetricGroup,
  dissolveUserMetricGroup,
  groupUserMetricConcepts,
} from '@/user-metrics/repository'
import {
  getTrendFavorites,
  pruneTrendFavorites,
  replaceTrendFavorites,
  toggleTrendFavorite,
  trendFavoritesStorageKey,
} from '@/user-metrics/trend-favorites'

const requestBackup = vi.fn<() => void>()
let ana: string

// The id is there only once the record is open, and the subscription needs that id, so the order
// matters.
beforeEach(async () => {
  await openNewRecord()
  ana = getCurrentUserId()!
  requestBackup.mockClear()
  subscribeCloudBackupSyncRequests(ana, requestBackup)
})

/**
 * These all bear the same time, and as sorting is stable, they come back in the order in which
 * they were stored.
 */
const star = (canonicalName: string) => ({
  canonicalName,
  favoritedAt: '2026-01-01T08:00:00.000Z',
})
const starred = async () => (await getTrendFavorites()).map(({ canonicalName }) => canonicalName)
const readBoth = () =>
  Promise.all([
    readSyncPreference(ana, 'trend_favorites'),
    keyValue.get(trendFavoritesStorageKey(ana)),
  ])

test('a trend gets its star and loses it again, in the record and beside it', async () => {
  expect(await Promise.all([toggleTrendFavorite(' a '), toggleTrendFavorite('b')])).toEqual([
    true,
    true,
  ])
  expect((await starred()).sort()).toEqual(['a', 'b'])
  const [inRecord, beside] = await readBoth()
  expect(beside).toBe(inRecord)

  // The second call must see what the first one stored: 'a' goes, then comes back. Had both read
  // the same list, both would give false.
  expect(await Promise.all([toggleTrendFavorite('a'), toggleTrendFavorite('a')])).toEqual([
    false,
    true,
  ])
  expect(requestBackup).toHaveBeenCalledTimes(4)
})

test('a star that arrives from another phone meanwhile is kept', async () => {
  const arrival = changeRecord(captureAccountSession(), (tx) =>
    writePreference(tx, 'trend_favorites', JSON.stringify([star('theirs')])),
  )
  await Promise.all([arrival, toggleTrendFavorite('mine')])
  // 'mine' leads because its time comes from `nowISO`, which must be later than the fixed time of
  // 'theirs'.
  expect(await starred()).toEqual(['mine', 'theirs'])
})

const create = (displayName: string) =>
  createUserMetric({
    displayName,
    valueKind: 'numeric',
    standardUnitRaw: null,
    referenceLow: null,
    referenceHigh: null,
  })

test('a star outlives the joining and parting of its trend', async () => {
  const [main, joined] = [await create('体重'), await create('晨重')]
  const names = [main, joined].map(({ conceptId }) => `group:${conceptId}`)
  await toggleTrendFavorite(names[1]!)
  await groupUserMetricConcepts({
    primaryGroupId: main.conceptId,
    incomingGroupId: joined.conceptId,
    displayName: '体重',
    favoriteSnapshot: await getTrendFavorites(),
  })
  expect(await starred()).toEqual([names[0]])
  await dissolveUserMetricGroup(main.conceptId)
  // Both stars now have the same time, so the main trend stays ahead of the one that parted from
  // it.
  expect(await starred()).toEqual(names)
})

test('only trends that ended lose their star', async () => {
  const [kept, ended] = [await create('体温'), await create('体重')]
  await deleteCustomUserMetricGroup(ended.conceptId)
  const names = [kept, ended].map(({ conceptId }) => `group:${conceptId}`)
  await replaceTrendFavorites([...names, 'group:not-here-yet', 'listed'].map(star))

  requestBackup.mockClear()
  // The first name isn't passed as shown, but its series is active; 'group:not-here-yet' matches
  // no series at all. Neither counts as ended.
  await pruneTrendFavorites(new Set(['listed']))
  expect(await starred()).toEqual([names[0], 'group:not-here-yet', 'listed'])
  await pruneTrendFavorites(new Set())
  // The second prune finds nothing more to remove, so the list is unchanged and no backup is asked
  // for.
  expect(requestBackup).toHaveBeenCalledOnce()
})

test('what lies beside the record counts only while the record has no list', async () => {
  await keyValue.set(trendFavoritesStorageKey(ana), JSON.stringify([star('earlier')]))
  expect(await starred()).toEqual(['earlier'])
  // Starts from the list beside the record and leaves an empty list in the record. That is still a
  // list, so the star put back beside it is ignored.
  await toggleTrendFavorite('earlier')
  await keyValue.set(trendFavoritesStorageKey(ana), JSON.stringify([star('earlier')]))
  expect(await starred()).toEqual([])
})

test('without an account or a trend there is nothing to star', async () => {
  clearCurrentUser()
  // The name is checked before the account, so a blank one gives this error even when nobody is
  // signed in.
  await expect(toggleTrendFavorite(' ')).rejects.toThrow('TREND_FAVORITE_NAME_REQUIRED')
  await expect(toggleTrendFavorite('a')).rejects.toThrow('TREND_FAVORITES_USER_REQUIRED')
})
