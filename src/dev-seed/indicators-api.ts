import { apiClient } from '@/account/api-client'
import { servicePathOf } from '@/account/service-path'
import type { EmbeddedIndicator } from '@/results/report-item'

/** One record of the service's catalogue, as far as the app reads it. */
export interface ServiceIndicator extends EmbeddedIndicator {
  id: string
  key: string
  category?: string | null
}

export const indicatorsApi = {
  list: () => apiClient.get<ServiceIndicator[]>('/indicators'),
  search: (q: string) => apiClient.get('/indicators/search', { params: { q } }),
  get: (id: string) => apiClient.get(servicePathOf('indicators', id)),
  match: (body: unknown) => apiClient.post('/indicators/match', body),
  compatibleCandidates: (body: unknown) =>
    apiClient.post('/indicators/compatible-candidates', body),
}
