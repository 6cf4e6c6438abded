/**
 * A display group lists no metrics of its own. It is anchored on series, on concepts and on reported
 * results, and shows whatever series hold these now.
 */
export interface DisplayGroupAnchor {
  groupId: string
  kind: 'metric' | 'concept' | 'source'
  /** The id of the series or concept, or the kind and id of the reported result. */
  target: string
}

/** How series, concepts and results hang together at the moment. */
export interface DisplayTopology {
  metrics: readonly {
    id: string
    conceptId: string | null
    state: string
    mergedIntoId: string | null
  }[]
  members: readonly { groupId: string; conceptId: string }[]
  /** Each result by the target that names it as an anchor. */
  sources: readonly { target: string; metricId: string }[]
}

/** Gives the anchors followed by those that merges and the person's grouping of trends add to them. */
export function expandDisplayAnchors(
  anchors: readonly DisplayGroupAnchor[],
  topology: DisplayTopology,
): DisplayGroupAnchor[] {
  const known = new Set(anchors.map(displayAnchorId))
  const expanded = [...anchors]
  for (const groupId of new Set(anchors.map((anchor) => anchor.groupId))) {
    const own = anchors.filter((anchor) => anchor.groupId === groupId)
    for (const anchor of impliedAnchors(groupId, own, topology)) {
      if (!known.has(displayAnchorId(anchor))) expanded.push(anchor)
      known.add(displayAnchorId(anchor))
    }
  }
  return expanded
}

export function displayAnchorId({ groupId, kind, target }: DisplayGroupAnchor) {
  return JSON.stringify([groupId, kind, target])
}

function impliedAnchors(
  groupId: string,
  anchors: readonly DisplayGroupAnchor[],
  topology: DisplayTopology,
): DisplayGroupAnchor[] {
  const series = resolveDisplayAnchorMetrics(anchors, topology)
  const concepts = new Set<string>()
  for (const { id, conceptId } of topology.metrics) {
    if (series.has(id) && conceptId) concepts.add(conceptId)
  }
  const trends = new Set<string>()
  for (const member of topology.members) {
    if (concepts.has(member.conceptId)) trends.add(member.groupId)
  }
  for (const member of topology.members) {
    if (trends.has(member.groupId)) concepts.add(member.conceptId)
  }
  for (const { id, conceptId, state } of topology.metrics) {
    if (state === 'active' && conceptId && concepts.has(conceptId)) series.add(id)
  }

  const sources = topology.sources.filter(({ metricId }) => series.has(metricId))
  return [
    ...[...series].map((target) => ({ groupId, kind: 'metric' as const, target })),
    ...[...concepts].map((target) => ({ groupId, kind: 'concept' as const, target })),
    ...sources.map(({ target }) => ({ groupId, kind: 'source' as const, target })),
  ]
}

/** The active series that the anchors of one display group reach. */
export function resolveDisplayAnchorMetrics(
  anchors: readonly DisplayGroupAnchor[],
  topology: DisplayTopology,
): Set<string> {
  const targets = (kind: DisplayGroupAnchor['kind']) =>
    new Set(anchors.filter((anchor) => anchor.kind === kind).map(({ target }) => target))
  const [concepts, sources] = [targets('concept'), targets('source')]
  const reached = targets('metric')
  for (const { id, conceptId } of topology.metrics) {
    if (conceptId && concepts.has(conceptId)) reached.add(id)
  }
  for (const { target, metricId } of topology.sources) {
    if (sources.has(target)) reached.add(metricId)
  }

  const metrics = new Map(topology.metrics.map((metric) => [metric.id, metric]))
  const active = new Set<string>()
  for (const id of reached) {
    const passed = new Set<string>()
    let metric = metrics.get(id)
    while (metric?.state === 'merged' && metric.mergedIntoId && !passed.has(metric.id)) {
      passed.add(metric.id)
      metric = metrics.get(metric.mergedIntoId)
    }
    if (metric?.state === 'active') active.add(metric.id)
  }
  return active
}
