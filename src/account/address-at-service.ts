import { API_BASE_URL } from '@/account/service-address'

/**
 * The address of something that the service names by its path, or null for whatever would lead to another server:
 * the access token goes along.
 */
export function addressAtService(path: string): string | null {
  const url = URL.canParse(path, API_BASE_URL) ? new URL(path, API_BASE_URL) : null
  return url?.origin === new URL(API_BASE_URL).origin && !url.username && !url.password
    ? url.href
    : null
}
