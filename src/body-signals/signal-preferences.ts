import { type BodyWeightUnit, normalizeBodyWeightUnit } from '@/body-signals/body-weight'
import {
  defaultBodySignalFieldKeys,
  PRESET_BODY_SIGNAL_BY_ID,
  PRESET_BODY_SIGNALS,
  type PresetBodySignal,
} from '@/body-signals/preset-signals'
import type { Sql } from '@/platform/database.types'
import { captureAccountSession } from '@/store/account-session'
import { changesSince } from '@/store/changes-since'
import { nowISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'
import { parseStoredJson } from '@/store/stored-json'

/** How the check-in asks for a preset. */
export interface BodySignalConfig {
  /** The fields it offers, in the order in which they were chosen. */
  fieldKeys: string[]
  noteEnabled: boolean
  /** Of the weight only. */
  weightUnit?: BodyWeightUnit
}

export interface BodySignalPreference {
  signal: PresetBodySignal
  isActive: boolean
  config: BodySignalConfig
  sortOrder: number
  /** None before the first save. */
  updatedAt?: string
}

interface PreferenceRow {
  signal_id: string
  is_active: number
  config_json: string
  sort_order: number
  updated_at: string
}

/** One for each preset, also for those that the person has never touched. */
export async function listBodySignalPreferences(): Promise<BodySignalPreference[]> {
  return readPreferences(await getDb())
}

async function readPreferences(db: Sql): Promise<BodySignalPreference[]> {
  const rows = await db.all<PreferenceRow>(
    'SELECT signal_id, is_active, config_json, sort_order, updated_at FROM body_signal_preferences',
  )
  const saved = new Map(rows.map((row) => [row.signal_id, row]))
  return PRESET_BODY_SIGNALS.map((signal, position) => {
    const row = saved.get(signal.id)
    return {
      signal,
      isActive: row ? row.is_active === 1 : signal.enabledByDefault,
      config: normalizeConfig(signal, parseStoredJson(row?.config_json)),
      sortOrder: row?.sort_order ?? position,
      ...(row && { updatedAt: row.updated_at }),
    }
  }).sort((a, b) => a.sortOrder - b.sortOrder)
}

/** Writes what differs from the preferences as the person found them, if those are given. */
export async function saveBodySignalPreferences(
  preferences: readonly BodySignalPreference[],
  found?: readonly BodySignalPreference[],
) {
  await changeRecord(captureAccountSession(), async (tx) => {
    const chosen = found ? layOver(await readPreferences(tx), found, preferences) : preferences
    const rows = chosen.flatMap(({ signal: { id }, isActive, config, sortOrder }) => {
      const signal = PRESET_BODY_SIGNAL_BY_ID.get(id)
      if (!signal) return []
      return [[id, isActive ? 1 : 0, JSON.stringify(normalizeConfig(signal, config)), sortOrder]]
    })
    await tx.run(
      `INSERT INTO body_signal_preferences
          (signal_id, is_active, config_json, sort_order, created_at, updated_at)
        SELECT value ->> 0, value ->> 1, value ->> 2, value ->> 3, ?2, ?2 FROM json_each(?1) WHERE true
        ON CONFLICT (signal_id) DO UPDATE SET is_active = excluded.is_active,
          config_json = excluded.config_json, sort_order = excluded.sort_order,
          updated_at = excluded.updated_at`,
      [JSON.stringify(rows), nowISO()],
    )
  })
}

/** The preferences that the person has changed, with what another phone has changed of them meanwhile. */
function layOver(
  stored: readonly BodySignalPreference[],
  found: readonly BodySignalPreference[],
  chosen: readonly BodySignalPreference[],
) {
  const findIn = (list: readonly BodySignalPreference[], id: string) =>
    list.find(({ signal }) => signal.id === id)
  return chosen.flatMap((preference) => {
    const { id } = preference.signal
    const before = findIn(found, id)
    const now = findIn(stored, id)
    if (!before || !now) return [preference]
    const changes = changesSince(before, preference)
    if (Object.keys(changes).length === 0) return []
    const config = { ...now.config, ...changesSince(before.config, preference.config) }
    return [{ ...now, ...changes, config }]
  })
}

function normalizeConfig(signal: PresetBodySignal, stored: unknown): BodySignalConfig {
  const { fieldKeys, noteEnabled, weightUnit } = (stored ?? {}) as Record<string, unknown>
  const known = defaultBodySignalFieldKeys(signal)
  const chosen = Array.isArray(fieldKeys) ? fieldKeys.filter((key) => known.includes(key)) : []
  return {
    fieldKeys: chosen.length > 0 ? chosen : known,
    noteEnabled: signal.allowsNote === true && noteEnabled === true,
    ...(signal.id === 'weight' && { weightUnit: normalizeBodyWeightUnit(weightUnit) }),
  }
}
