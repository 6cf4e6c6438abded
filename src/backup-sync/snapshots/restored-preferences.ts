import { normalizePersonalInfo } from '@/account/personal-info'
import { clearPersonalInfo, restorePersonalInfoFromBackup } from '@/account/personal-info-store'
import type { BackupPreferences } from '@/backup-sync/snapshots/snapshot-format'
import type { Sql } from '@/platform/database.types'
import { mergeJson } from '@/store/merge-edits'
import { isRecord, parseStoredJson } from '@/store/stored-json'
import { readPreference, writePreference } from '@/store/sync-preferences'
import { normalizeTrendFavorites } from '@/user-metrics/trend-favorite-list'
import { replaceTrendFavorites } from '@/user-metrics/trend-favorites'

/** Puts the preferences of a copy into the record; what was entered on this phone goes over them if it is kept. */
export async function installPreferences(
  tx: Sql,
  { trendFavorites, personalInfo }: BackupPreferences,
  keepsRecord: boolean,
) {
  const readOwn = async (key: 'trend_favorites' | 'personal_info') =>
    keepsRecord ? parseStoredJson(await readPreference(tx, key)) : null

  const ownFavorites = normalizeTrendFavorites(await readOwn('trend_favorites'))
  const favorites = [...normalizeTrendFavorites(trendFavorites), ...ownFavorites]
  await writePreference(tx, 'trend_favorites', JSON.stringify(normalizeTrendFavorites(favorites)))

  if (!personalInfo) return
  const ownInfo = await readOwn('personal_info')
  const entered = Object.entries(isRecord(ownInfo) ? ownInfo : {}).filter(([, value]) =>
    Array.isArray(value) ? value.length > 0 : value !== '',
  )
  // An allergy that only one of them names must not go with the other's list.
  const own = JSON.stringify(Object.fromEntries(entered))
  const joined = parseStoredJson(mergeJson(null, JSON.stringify(personalInfo), own))
  await writePreference(tx, 'personal_info', JSON.stringify(normalizePersonalInfo(joined)))
}

/** Brings the copies that lie beside the record in step with it. */
export async function mirrorPreferences(db: Sql, userId: string) {
  const favorites = parseStoredJson(await readPreference(db, 'trend_favorites'))
  await replaceTrendFavorites(favorites, userId, true)
  const info = parseStoredJson(await readPreference(db, 'personal_info'))
  if (info) await restorePersonalInfoFromBackup(info, userId, true)
  else await clearPersonalInfo(userId)
}
