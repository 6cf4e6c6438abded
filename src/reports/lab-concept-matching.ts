import { comparableUnit } from '@/indicators/same-unit'
import { specimensCompatible } from '@/indicators/specimens'
import type { UserLabConcept, UserLabConceptAlias } from '@/reports/lab-concept-tables'

/** What a result, or a concept of the service, tells of the person's own concept that it belongs to. */
export type LabConceptProbe = Pick<
  UserLabConcept,
  | 'normalizedName'
  | 'specimenHint'
  | 'valueKind'
  | 'statusScale'
  | 'standardUnitRaw'
  | 'linkedIndicatorId'
>

export function conceptCompatible(concept: UserLabConcept, probe: LabConceptProbe) {
  const [indicatorId, otherId] = [concept.linkedIndicatorId, probe.linkedIndicatorId]
  // Names differ from laboratory to laboratory, indicators don't.
  const isSameThing =
    indicatorId && otherId
      ? indicatorId === otherId
      : concept.normalizedName === probe.normalizedName
  return (
    isSameThing &&
    concept.valueKind === probe.valueKind &&
    concept.statusScale === probe.statusScale &&
    specimensCompatible(concept.specimenHint, probe.specimenHint) &&
    unitsCompatible(concept.standardUnitRaw, probe)
  )
}

export function aliasCompatible(alias: UserLabConceptAlias, probe: LabConceptProbe) {
  return (
    alias.normalizedAlias === probe.normalizedName &&
    alias.valueKind === probe.valueKind &&
    specimensCompatible(alias.specimenFamily, probe.specimenHint) &&
    unitsCompatible(alias.unitKey, probe)
  )
}

/** Numbers in different units never share a concept. */
export function unitsCompatible(unit: string | null, probe: LabConceptProbe) {
  const [one, other] = [comparableUnit(unit), comparableUnit(probe.standardUnitRaw)]
  return probe.valueKind !== 'numeric' || !one || !other || one === other
}
