import type { Sql } from '@/platform/database.types'
import {
  anchorSeries,
  type BeforeImage,
  connectedComponents,
  type LegacyComponent,
  type LegacyOperation,
  type LegacySeries,
  MERGES_SETTLED,
  parseLegacyOperations,
  revisionLeftBy,
  survivorOf,
} from '@/user-metrics/older-versions/legacy-metric-merges'

/**
 * Earlier versions joined trends by merging their series. This takes such merges apart and makes a group of
 * the trends instead, which shows the same line and can be undone. Each is looked at once only: later, the
 * rows that the journal kept would be older than what the person has done since. Resolves to the number of
 * groups made.
 */
export async function migrateLegacyPhysicalUserMetricGroups(db: Sql) {
  const rows = await db.all<{ id: string; payload_json: string; created_at: string }>(`
    SELECT id, payload_json, created_at FROM user_metric_operations
    WHERE type = 'group' AND status = 'applied'
    ORDER BY created_at, rowid`)
  let migrated = 0
  for (const component of connectedComponents(parseLegacyOperations(rows))) {
    if (await db.transaction((tx) => migrateComponent(tx, component))) migrated += 1
  }
  return migrated
}

interface Concept {
  id: string
  display_name: string
  normalized_name: string
  created_at: string
  updated_at: string
}

async function migrateComponent(tx: Sql, component: LegacyComponent) {
  const { operations, latest } = component
  // Read before the merges are taken apart: the group gets the name that the joined trend has now.
  const target = await tx.first<Concept>(
    `SELECT id, display_name, normalized_name, created_at, updated_at
      FROM user_metric_concepts WHERE id = ?`,
    [latest.targetConceptId],
  )
  if (!target) return false

  const groupId = await findGroup(tx, target.id)
  const isMerged = await hasMergedSeries(tx, operations)
  const isPending = isMerged && !(await isGrouped(tx, component, groupId))
  if (isPending) {
    // The newest first, so that each finds the rows as it left them.
    for (const operation of [...operations].reverse()) await takeApart(tx, operation)
    if (groupId === target.id) await nameGroup(tx, target)
    await joinGroup(tx, component, target, groupId)
    await linkSeries(tx, component, groupId)
  }
  await tx.run(
    `UPDATE user_metric_operations
      SET payload_json = json_set(payload_json, '$.${MERGES_SETTLED}', json('true'))
      WHERE id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(operations.map(({ id }) => id))],
  )
  return isPending
}

/** Where the person has put the concept into another group since, the others follow it there. */
async function findGroup(tx: Sql, conceptId: string) {
  const group = await tx.first<{ id: string }>(
    `SELECT trend.id
      FROM user_metric_groups AS trend
      LEFT JOIN user_metric_group_members AS member
        ON member.group_id = trend.id AND member.concept_id = ?1
      WHERE ?1 IN (member.concept_id, trend.primary_concept_id)
      ORDER BY member.id IS NULL
      LIMIT 1`,
    [conceptId],
  )
  return group?.id ?? conceptId
}

async function hasMergedSeries(tx: Sql, operations: readonly LegacyOperation[]) {
  const pairs = operations.flatMap(({ mergePairs }) => mergePairs)
  const merged = await tx.first(
    `SELECT 1
      FROM json_each(?) AS pair
      JOIN user_metrics AS absorbed ON absorbed.id = pair.value ->> 'absorbedMetricId'
      WHERE absorbed.state = 'merged'
        AND absorbed.merged_into_id = pair.value ->> 'survivorMetricId'`,
    [JSON.stringify(pairs)],
  )
  return merged !== null
}

async function isGrouped(tx: Sql, { conceptIds }: LegacyComponent, groupId: string) {
  const members = await tx.first<{ count: number }>(
    `SELECT count(*) AS count FROM user_metric_group_members
      WHERE group_id = ? AND concept_id IN (SELECT value FROM json_each(?))`,
    [groupId, JSON.stringify([...conceptIds])],
  )
  return members?.count === conceptIds.size
}

const CONCEPT_COLUMNS = {
  displayName: 'display_name',
  normalizedName: 'normalized_name',
  revision: 'revision',
  createdAt: 'created_at',
  updatedAt: 'updated_at',
}

const METRIC_COLUMNS = {
  ...CONCEPT_COLUMNS,
  conceptId: 'concept_id',
  valueKind: 'value_kind',
  originKind: 'origin_kind',
  standardUnitRaw: 'standard_unit_raw',
  referenceLow: 'reference_low',
  referenceHigh: 'reference_high',
  specimenFamily: 'specimen_family',
  statusScale: 'status_scale',
  methodKeys: 'method_keys_json',
  linkedIndicatorId: 'linked_indicator_id',
  state: 'state',
  mergedIntoId: 'merged_into_id',
}

const MEMBERSHIP_COLUMNS = {
  metricId: 'metric_id',
  assignedBy: 'assigned_by',
  ruleId: 'rule_id',
  operationId: 'operation_id',
  needsReview: 'needs_review',
}

const LINK_COLUMNS = { metricId: 'metric_id' }

/** Puts back the rows that the operation changed, except those that something else has changed since. */
async function takeApart(tx: Sql, operation: LegacyOperation) {
  const isAsLeft = "stored.revision <= coalesce(image.value ->> 'revisionLeft', stored.revision)"
  const renewed = (images: readonly BeforeImage[]) =>
    images.map((image) => ({ ...image, revisionLeft: revisionLeftBy(operation, image) }))
  const concepts = renewed(operation.conceptBefore)
  await updateSnapshot(tx, 'user_metric_concepts', CONCEPT_COLUMNS, concepts, isAsLeft)
  const metrics = renewed(operation.metricBefore)
  await updateSnapshot(tx, 'user_metrics', METRIC_COLUMNS, metrics, isAsLeft)

  // What was moved goes back only to a series that has its own line again.
  const isWhereLeft = `stored.metric_id = image.value ->> 'survivorMetricId' AND EXISTS (
    SELECT 1 FROM user_metrics AS absorbed
    WHERE absorbed.id = image.value ->> 'metricId' AND absorbed.state = 'active')`
  const moved = (images: readonly BeforeImage[]) =>
    images.map((image) => ({ ...image, survivorMetricId: survivorOf(operation, image.metricId) }))
  const memberships = moved(operation.membershipBefore)
  await updateSnapshot(tx, 'user_metric_memberships', MEMBERSHIP_COLUMNS, memberships, isWhereLeft)
  const sources = moved(operation.sourceMetricLinksBefore)
  await updateSnapshot(tx, 'user_metric_sources', LINK_COLUMNS, sources, isWhereLeft)
  const rules = moved(operation.ruleMetricLinksBefore)
  await updateSnapshot(tx, 'user_metric_rules', LINK_COLUMNS, rules, isWhereLeft)
}

/** Writes the fields that each image has into its row, where the condition holds for the two. */
async function updateSnapshot(
  tx: Sql,
  table: string,
  columns: Readonly<Record<string, string>>,
  images: readonly BeforeImage[],
  condition: string,
) {
  const assignments = Object.entries(columns).map(
    ([field, column]) =>
      `${column} = iif(json_type(image.value, '$.${field}') IS NULL,
        stored.${column}, image.value ->> '${field}')`,
  )
  // A damaged image is passed over: it must not keep the person out of the whole record.
  await tx.run(
    `UPDATE OR IGNORE ${table} AS stored SET ${assignments.join(', ')}
      FROM json_each(?) AS image
      WHERE stored.id = image.value ->> 'id' AND ${condition}`,
    [JSON.stringify(images)],
  )
}

async function nameGroup(tx: Sql, concept: Concept) {
  await tx.run(
    `INSERT INTO user_metric_groups
        (id, primary_concept_id, display_name, normalized_name, created_at, updated_at)
      VALUES (?1, ?1, ?2, ?3, ?4, ?5)
      ON CONFLICT DO UPDATE SET display_name = excluded.display_name,
        normalized_name = excluded.normalized_name, revision = revision + 1,
        updated_at = excluded.updated_at`,
    [
      concept.id,
      concept.display_name,
      concept.normalized_name,
      concept.created_at,
      concept.updated_at,
    ],
  )
}

async function joinGroup(
  tx: Sql,
  { conceptIds, latest }: LegacyComponent,
  target: Concept,
  groupId: string,
) {
  await tx.run(
    `INSERT INTO user_metric_group_members
        (id, group_id, concept_id, joined_at, created_at, updated_at)
      SELECT 'member-' || value, ?2, value, iif(value = ?3, ?4, ?5), ?4, ?6
      FROM json_each(?1)
      WHERE true
      ON CONFLICT DO UPDATE SET group_id = excluded.group_id, joined_at = excluded.joined_at,
        revision = revision + 1, updated_at = excluded.updated_at`,
    [
      JSON.stringify([...conceptIds]),
      groupId,
      target.id,
      target.created_at,
      latest.createdAt,
      target.updated_at,
    ],
  )
}

async function linkSeries(tx: Sql, { conceptIds, operations }: LegacyComponent, groupId: string) {
  const series = await tx.all<LegacySeries>(
    `SELECT id, value_kind AS valueKind, standard_unit_raw AS unit FROM user_metrics
      WHERE state = 'active' AND concept_id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify([...conceptIds])],
  )
  await tx.run(
    `INSERT INTO user_metric_group_series_links
        (id, group_id, metric_id, anchor_metric_id, conversion_indicator_id, conversion_from_unit,
          conversion_to_unit, conversion_multiplier, conversion_offset, created_at, updated_at)
      SELECT 'series-link-' || metric.id, ?2, metric.id, link.value ->> 'anchorMetricId',
        link.value ->> '$.conversion.indicatorId', link.value ->> '$.conversion.fromUnit',
        link.value ->> '$.conversion.toUnit', link.value ->> '$.conversion.multiplier',
        link.value ->> '$.conversion.offset', metric.created_at, metric.updated_at
      FROM json_each(?1) AS link
      JOIN user_metrics AS metric ON metric.id = link.value ->> 'metricId'
      WHERE true
      ON CONFLICT DO UPDATE SET group_id = excluded.group_id,
        anchor_metric_id = excluded.anchor_metric_id,
        conversion_indicator_id = excluded.conversion_indicator_id,
        conversion_from_unit = excluded.conversion_from_unit,
        conversion_to_unit = excluded.conversion_to_unit,
        conversion_multiplier = excluded.conversion_multiplier,
        conversion_offset = excluded.conversion_offset,
        revision = revision + 1, updated_at = excluded.updated_at`,
    [JSON.stringify(anchorSeries(series, operations)), groupId],
  )
}
