import type { SqlValue } from '@/platform/database.types'
import { digest } from '@/platform/digest'
import { PRIMARY_HEALTH_TABLES } from '@/store/deletion-intents'
import { workInSlices } from '@/store/work-in-slices'

/** Numbers the form of a snapshot with the tables that it carries. */
export const BACKUP_SCHEMA_VERSION = 25

/** In the order in which a snapshot holds them. */
export const BACKUP_TABLES = [
  'local_upload_assets',
  'local_materials',
  'local_material_jobs',
  'metric_display_groups',
  'metric_display_group_anchors',
  'lab_reports',
  'observations',
  'medications',
  'daily_checkins',
  'custom_body_signals',
  'body_signal_preferences',
  'body_signal_entries',
  'user_lab_concepts',
  'user_lab_concept_observations',
  'user_lab_concept_aliases',
  'user_metric_concepts',
  'user_metric_groups',
  'user_metric_group_members',
  'user_metrics',
  'user_metric_group_series_links',
  'manual_metric_entries',
  'user_metric_sources',
  'user_metric_memberships',
  'user_metric_rules',
  'user_metric_operations',
  'knowledge_project_regroup_operations',
  'lab_history_repair_runs',
  'lab_history_repair_journal',
  'medical_records',
  'medical_documents',
  'manual_timeline_records',
  'manual_timeline_medications',
  'manual_timeline_attachments',
  'visit_notes',
  'visit_note_jots',
  'local_image_archives',
] as const

export type BackupTable = (typeof BACKUP_TABLES)[number]

/** The column that leads to a row's image; it says where the file lies on this phone and stays here. */
export const IMAGE_COLUMN = 'image_uri'

const TABLES_WITH_IMAGES: ReadonlySet<string> = new Set<BackupTable>([
  'local_upload_assets',
  'local_materials',
  'lab_reports',
  'medical_records',
  'medical_documents',
  'manual_timeline_attachments',
  'local_image_archives',
])

export const hasImageColumn = (table: string) => TABLES_WITH_IMAGES.has(table)

export type BackupRow = Readonly<Record<string, SqlValue>>
export type BackupRows = Record<BackupTable, readonly BackupRow[]>

export interface BackupPreferences {
  trendFavorites?: unknown
  personalInfo?: unknown
}

export interface BackupSnapshotPayload {
  tables: BackupRows
  preferences: BackupPreferences
}

export interface ChunkDescriptor {
  key: string
  tableName: string
  chunkIndex: number
  sizeBytes: number
  sha256: string
  rowCount: number
}

export interface BackupChunk extends ChunkDescriptor {
  rows: readonly BackupRow[]
}

export interface BackupAsset {
  key: string
  uri: string
  name: string
  mimeType: string
  sizeBytes: number
  fingerprint: string
  sha256: string
}

/** In a snapshot the preferences are the only row of a table that the record doesn't have. */
export const PREFERENCES_TABLE = '__preferences__'

/** What the service has refused to take in one piece; a row that is larger gets a chunk of its own. */
const CHUNK_BYTES = 512 * 1024
const MOST_CHUNK_BYTES = 4 * 1024 * 1024

/** A row's id in the keys of its image; a paper has none of its own. */
export function backupRowId(table: string, row: Readonly<Record<string, unknown>>): string {
  return table === 'local_materials' ? `${row.kind}:${row.source_id}` : String(row.id)
}

/** Names a row's image, in a copy and on every phone. */
export const imageKey = (table: string, row: BackupRow) =>
  `${table}/${backupRowId(table, row)}/${IMAGE_COLUMN}`

/** JSON without blanks whose members stand in one order, so that equal values give equal texts. */
export function stableStringify(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(stableStringify).join(',')}]`
  if (typeof value !== 'object' || value === null) return JSON.stringify(value)
  const members: Readonly<Record<string, unknown>> = { ...value }
  const texts = Object.keys(members)
    .sort()
    .map((key) => `${JSON.stringify(key)}:${stableStringify(members[key])}`)
  return `{${texts.join(',')}}`
}

export function utf8Size(text: string): number {
  let size = 0
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index)
    if (unit <= 0x7f) size += 1
    else if (unit <= 0x7ff) size += 2
    else if (isHighSurrogate(unit) && isLowSurrogate(text.charCodeAt(index + 1))) {
      size += 4
      index += 1
    } else size += 3
  }
  return size
}

const isHighSurrogate = (unit: number) => unit >= 0xd800 && unit <= 0xdbff
const isLowSurrogate = (unit: number) => unit >= 0xdc00 && unit <= 0xdfff

export async function buildChunks(payload: BackupSnapshotPayload): Promise<BackupChunk[]> {
  const chunks: BackupChunk[] = []
  for (const table of BACKUP_TABLES) chunks.push(...(await cutTable(table, payload.tables[table])))
  const preferences = [{ json: JSON.stringify(payload.preferences) }]
  return [...chunks, ...(await cutTable(PREFERENCES_TABLE, preferences))]
}

/** One table at a time: the texts of all would fill a phone's memory. */
async function cutTable(tableName: string, rows: readonly BackupRow[]): Promise<BackupChunk[]> {
  const open: { sizeBytes: number; rows: BackupRow[]; texts: string[] }[] = []
  await workInSlices(rows, (row) => {
    const text = stableStringify(row)
    const size = utf8Size(text)
    let chunk = open.at(-1)
    if (!chunk || chunk.sizeBytes + 1 + size > CHUNK_BYTES) {
      chunk = { sizeBytes: 2, rows: [], texts: [] }
      open.push(chunk)
    }
    chunk.sizeBytes += (chunk.rows.length > 0 ? 1 : 0) + size
    if (chunk.sizeBytes > MOST_CHUNK_BYTES) throw new Error('CLOUD_BACKUP_ROW_TOO_LARGE')
    chunk.rows.push(row)
    chunk.texts.push(text)
  })
  return Promise.all(
    open.map(async ({ texts, ...chunk }, chunkIndex) => ({
      key: `${tableName}-${chunkIndex}`,
      tableName,
      chunkIndex,
      ...chunk,
      sha256: await digest.sha256(`[${texts.join(',')}]`),
      rowCount: chunk.rows.length,
    })),
  )
}

export function* rowsInOrder(tables: BackupRows) {
  for (const table of BACKUP_TABLES) for (const row of tables[table]) yield { table, row }
}

/** Names a snapshot by its content: the same on every phone, wherever their files lie. */
export function snapshotManifestHash(
  chunks: readonly BackupChunk[],
  assets: readonly BackupAsset[],
): Promise<string> {
  return digest.sha256(
    stableStringify({
      schemaVersion: BACKUP_SCHEMA_VERSION,
      chunks: chunks.map(describeChunk),
      assets: assets.map((asset) => {
        const { fingerprint: _, ...described } = describeAsset(asset)
        return described
      }),
    }),
  )
}

export function describeChunk(chunk: BackupChunk): ChunkDescriptor {
  const { key, tableName, chunkIndex, sizeBytes, sha256, rowCount } = chunk
  return { key, tableName, chunkIndex, sizeBytes, sha256, rowCount }
}

/** Without what only this phone knows of it. */
export function describeAsset({ key, mimeType, sizeBytes, fingerprint, sha256 }: BackupAsset) {
  return { key, mimeType, sizeBytes, fingerprint, sha256 }
}

/** The rows by which a record counts as empty or not. */
export function primaryHealthRowCount({ tables }: BackupSnapshotPayload): number {
  const counts = PRIMARY_HEALTH_TABLES.map((table) =>
    table === 'local_materials'
      ? tables[table].filter(({ state }) => state !== 'deleted').length
      : tables[table].length,
  )
  return counts.reduce((sum, count) => sum + count, 0)
}

export function hasAnyBackupContent({ tables, preferences }: BackupSnapshotPayload): boolean {
  const { trendFavorites, personalInfo } = preferences
  return (
    BACKUP_TABLES.some((table) => tables[table].length > 0) ||
    (Array.isArray(trendFavorites) && trendFavorites.length > 0) ||
    Boolean(personalInfo)
  )
}

const EXTENSIONS_BY_TYPE: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/webp': 'webp',
  'image/heic': 'heic',
  'image/heif': 'heif',
  // The original of a paper may be one; under another name the phone couldn't open it.
  'application/pdf': 'pdf',
}

export function imageTypeOf(uri: string): string {
  const extension = uri
    .slice(uri.lastIndexOf('.') + 1)
    .replace(/\?.*$/s, '')
    .toLowerCase()
  const types = Object.keys(EXTENSIONS_BY_TYPE)
  return types.find((type) => EXTENSIONS_BY_TYPE[type] === extension) ?? 'image/jpeg'
}

export function imageExtensionOf(mimeType: string): string {
  return EXTENSIONS_BY_TYPE[mimeType] ?? 'jpg'
}
