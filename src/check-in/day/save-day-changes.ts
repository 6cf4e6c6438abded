import { cleanUnreferencedDailyPhotos, persistDailyRecordPhotos } from '@/check-in/day-photo-files'
import type { DailyRecordChanges, DailyRecordSnapshot } from '@/check-in/day/daily-record'
import { saveDailyRecord } from '@/check-in/day/daily-record-store'
import { clearTodayTabOverview } from '@/check-in/today/today-overview'
import { markDirty } from '@/store/view-dirty-flags'

/** Saves the day with the files of its photos, and has the tabs read it anew. */
export async function saveDayChanges(snapshot: DailyRecordSnapshot, changes: DailyRecordChanges) {
  const { userId, photos } = snapshot
  const { addedPhotos = [], removedPhotoIds = [] } = changes
  const kept = await persistDailyRecordPhotos(userId, addedPhotos)
  try {
    await saveDailyRecord(snapshot, { ...changes, addedPhotos: kept })
  } catch (error) {
    await cleanUnreferencedDailyPhotos(
      userId,
      kept.map(({ uri }) => uri),
    )
    throw error
  }
  const removed = photos.filter(({ id }) => removedPhotoIds.includes(id))
  await cleanUnreferencedDailyPhotos(
    userId,
    removed.flatMap(({ uri, thumbUri }) => [uri, thumbUri]),
  )
  clearTodayTabOverview()
  markDirty('timeline')
}
