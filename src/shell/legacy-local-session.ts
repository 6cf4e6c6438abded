import type { LocalSession } from '@/account/local-session'
import { tokenStorage } from '@/account/token-storage'
import { databases } from '@/platform/database'
import { keyValue } from '@/platform/key-value'
import { isAccountId } from '@/store/account-id'

const tokenPart = /^[A-Za-z0-9_-]+$/

const digits = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_'

/** By hand, since not every phone's script engine has `atob`. The members read here are plain ASCII. */
function readTokenPart(part: string): Record<string, unknown> {
  let json = ''
  let bits = 0
  let bitCount = 0
  for (const digit of part) {
    bits = ((bits << 6) | digits.indexOf(digit)) & 0xffff
    bitCount += 6
    if (bitCount < 8) continue
    bitCount -= 8
    json += String.fromCharCode((bits >> bitCount) & 0xff)
  }
  return JSON.parse(json)
}

/**
 * Recognises the account of a version that kept no record beside its token, by the token's own subject.
 * Only the record on this phone opens with it; the service judges the token itself.
 */
export async function readLegacyLocalSession(accessToken: string): Promise<LocalSession | null> {
  try {
    const parts = accessToken.split('.')
    const [header, payload] = parts
    if (parts.length !== 3 || !parts.every((part) => tokenPart.test(part))) return null
    if (!header || readTokenPart(header).alg !== 'HS256') return null
    const id = payload && readTokenPart(payload).sub
    if (!isAccountId(id)) return null
    if (!(await databases.size(`tidewell_${id}.db`))) return null
    if ((await keyValue.get(`onboarding_seen_v1:${id}`)) !== 'true') return null
    return (await tokenStorage.get()) === accessToken ? { id, email: null } : null
  } catch {
    return null
  }
}
