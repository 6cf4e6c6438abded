import { expect, test, vi } from 'vitest'
import {
  clearCloudBackupAssetDirtyState,
  cloudBackupAssetsAreDirty,
  cloudBackupAssetUriIsInvalidated,
  cloudBackupPreferencesAreDirty,
  countCloudBackupChanges,
  markCloudBackupAssetsDirty,
  markCloudBackupPreferencesDirty,
  publishRecordSyncChanges,
  rememberCloudBackupAssetsClean,
  requestCloudBackupSync,
  subscribeCloudBackupSyncRequests,
  subscribeRecordSyncChanges,
} from '@/store/backup-signals'

const photo = 'file:///photos/a.jpg'

const changesOf = (userId: string) => ({
  assets: cloudBackupAssetsAreDirty(userId),
  photo: cloudBackupAssetUriIsInvalidated(userId, photo),
  preferences: cloudBackupPreferencesAreDirty(userId),
})
const nothing = { assets: false, photo: false, preferences: false }

test('changes count until a backup has taken them, each account for itself', () => {
  markCloudBackupAssetsDirty('ana', photo)
  markCloudBackupAssetsDirty('ana')
  markCloudBackupPreferencesDirty('ana')
  markCloudBackupAssetsDirty(null, photo)
  expect(changesOf('ana')).toEqual({ assets: true, photo: true, preferences: true })
  expect(changesOf('ben')).toEqual(nothing)

  rememberCloudBackupAssetsClean('ana')
  expect(changesOf('ana')).toEqual(nothing)
  markCloudBackupAssetsDirty('ana', photo)
  expect(changesOf('ana')).toEqual({ ...nothing, assets: true, photo: true })

  clearCloudBackupAssetDirtyState('ana')
  expect(changesOf('ana')).toEqual(nothing)
})

test('what changes while a backup is under way is left for the next one', () => {
  markCloudBackupAssetsDirty('cleo', 'file:///photos/b.jpg')
  const atStart = countCloudBackupChanges('cleo')
  markCloudBackupAssetsDirty('cleo', photo)
  markCloudBackupPreferencesDirty('cleo')
  rememberCloudBackupAssetsClean('cleo', atStart)
  expect(changesOf('cleo')).toEqual({ assets: true, photo: true, preferences: true })
  expect(cloudBackupAssetUriIsInvalidated('cleo', 'file:///photos/b.jpg')).toBe(false)
})

test('a request reaches those who listen for the account at that moment', () => {
  const listener = vi.fn<() => void>()
  requestCloudBackupSync('ana')
  const unsubscribe = subscribeCloudBackupSyncRequests('ana', listener)
  subscribeCloudBackupSyncRequests('ana', listener)
  requestCloudBackupSync('ben')
  requestCloudBackupSync(null)
  expect(listener).not.toHaveBeenCalled()
  requestCloudBackupSync('ana')
  expect(listener).toHaveBeenCalledOnce()
  unsubscribe()
  requestCloudBackupSync('ana')
  expect(listener).toHaveBeenCalledOnce()
})

test('screens hear once a second of what sync brings, and last after all of it has come', () => {
  vi.useFakeTimers()
  const heardMs: number[] = []
  const startMs = Date.now()
  const unsubscribe = subscribeRecordSyncChanges(() => heardMs.push(Date.now() - startMs))
  for (let pictures = 0; pictures < 25; pictures++) {
    publishRecordSyncChanges('ana')
    vi.advanceTimersByTime(100)
  }
  vi.runAllTimers()
  unsubscribe()
  vi.useRealTimers()
  expect(heardMs).toEqual([1000, 2000, 3000])
})
