import { apiClient, type ApiResponse } from '@/account/api-client'
import { type Members, readEntry } from '@/account/received'
import { isAccountId } from '@/store/account-id'

/** The account as the service knows it. */
export interface User {
  id: string
  email: string | null
  /** The address bound for signing in with a code; null when none is. */
  emailLoginAddress: string | null
  cloudBackupEnabled: boolean
  aiProcessingConsentAt: string | null
  aiProcessingConsentVersion: string | null
  /** Separated by commas. */
  aiProcessingConsentVendors: string | null
  aiProcessingConsentRevokedAt: string | null
  aiSummaryConsentAt: string | null
  aiSummaryConsentVersion: string | null
  aiSummaryConsentVendors: string | null
  aiSummaryConsentRevokedAt: string | null
}

export interface SignInAnswer {
  accessToken: string
  refreshToken: string
}

/** Kept in place of what the phone knows of the account, or of its tokens, any other answer would empty that. */
async function check<Data>(
  answer: Promise<ApiResponse<Data | null>>,
  isWhole: (data: Data) => boolean,
) {
  const { data, ...rest } = await answer
  if (!data || !isWhole(data)) throw new Error('ACCOUNT_ANSWER_INVALID')
  return { ...rest, data }
}

const ACCOUNT: Members<User> = {
  words: [
    'email',
    'emailLoginAddress',
    'aiProcessingConsentAt',
    'aiProcessingConsentVersion',
    'aiProcessingConsentVendors',
    'aiProcessingConsentRevokedAt',
    'aiSummaryConsentAt',
    'aiSummaryConsentVersion',
    'aiSummaryConsentVendors',
    'aiSummaryConsentRevokedAt',
  ],
}

async function accountIn(answer: Promise<ApiResponse<User | null>>) {
  const { data, ...rest } = await check(answer, ({ id }) => isAccountId(id))
  return { ...rest, data: readEntry(data, ACCOUNT) }
}

/** How many changes of the account the service has answered, or left without an answer. */
let changes = 0

const changeAccount = (setting: string, enabled: boolean) =>
  accountIn(apiClient.patch(`/users/me/${setting}`, { enabled })).finally(() => {
    changes += 1
  })

export const authApi = {
  requestEmailCode: (email: string) => apiClient.post('/auth/email/request-code', { email }),
  verifyEmailCode: (email: string, code: string) =>
    check(
      apiClient.post<SignInAnswer | null>('/auth/email/verify', { email, code }),
      ({ accessToken }) => Boolean(accessToken),
    ),
  /** Fails with status 409 when the address belongs to another account. */
  bindEmail: (email: string, code: string) =>
    apiClient.post<{ emailLoginAddress: string }>('/account/email/bind', { email, code }),
  logout: (refreshToken: string) => apiClient.post('/auth/logout', { refreshToken }),
  async me(timeout?: number): Promise<ApiResponse<User>> {
    const before = changes
    const answer = await accountIn(apiClient.get('/auth/me', { timeout }))
    // What the person has changed meanwhile, this one may not know yet.
    return changes === before ? answer : authApi.me(timeout)
  },
  deleteAccount: () => apiClient.delete('/auth/me'),
  setCloudBackup: (enabled: boolean) => changeAccount('cloud-backup', enabled),
  setAiProcessingConsent: (enabled: boolean) => changeAccount('ai-processing-consent', enabled),
  setAiSummaryConsent: (enabled: boolean) => changeAccount('ai-summary-consent', enabled),
}
