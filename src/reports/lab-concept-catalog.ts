import { apiClient } from '@/account/api-client'
import type { ServerLabConceptAlias, UserLabConcept } from '@/reports/lab-concept-tables'

/** One of the person's own lab concepts as the service knows it. */
export interface UserLabConceptCatalogEntry extends Pick<
  UserLabConcept,
  | 'id'
  | 'displayName'
  | 'normalizedName'
  | 'standardUnitRaw'
  | 'specimenHint'
  | 'valueKind'
  | 'statusScale'
  | 'linkedIndicatorId'
  | 'createdAt'
  | 'updatedAt'
> {
  aliases: readonly ServerLabConceptAlias[]
}

export function getUserLabConceptCatalog() {
  return apiClient.get('/user-lab-concepts/catalog')
}
