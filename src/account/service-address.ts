import { SERVICE_ADDRESS } from '@/platform/build-settings'
import { codeOrigin } from '@/platform/code-origin'

const releaseAddress = 'https://service.orivane.example'

/**
 * The service's address without a trailing slash: the configured one, else that of the release, else
 * (in a development build) a service on the machine that the build was loaded from.
 */
export function resolveApiBaseUrl(
  envUrl: string | null | undefined,
  isDev: boolean,
  manifestHost: string | null,
): string {
  const configured = envUrl?.trim().replace(/\/+$/, '')
  if (configured) {
    const { protocol, hostname } = new URL(configured)
    // Tokens and health data travel on this road: in the open only as far as the own machine.
    if (protocol !== 'https:' && hostname !== 'localhost' && hostname !== '127.0.0.1' && !isDev)
      throw new Error('SERVICE_ADDRESS_NOT_SECURE')
    return configured
  }
  if (!isDev) return releaseAddress
  return `http://${manifestHost?.split(':')[0] || 'localhost'}:3100`
}

export const API_BASE_URL = resolveApiBaseUrl(
  SERVICE_ADDRESS || codeOrigin.page,
  __DEV__,
  codeOrigin.developmentHost,
)
