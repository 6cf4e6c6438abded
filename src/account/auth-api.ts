import { apiClient } from '@/account/api-client'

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

export const authApi = {
  requestEmailCode: (email: string) => apiClient.post('/auth/email/request-code', { email }),
  verifyEmailCode: (email: string, code: string) =>
    apiClient.post<SignInAnswer>('/auth/email/verify', { email, code }),
  /** Fails with status 409 when the address belongs to another account. */
  bindEmail: (email: string, code: string) =>
    apiClient.post<{ emailLoginAddress: string }>('/account/email/bind', { email, code }),
  logout: (refreshToken: string) => apiClient.post('/auth/logout', { refreshToken }),
  me: (timeout?: number) => apiClient.get<User>('/auth/me', { timeout }),
  deleteAccount: () => apiClient.delete('/auth/me'),
  setCloudBackup: (enabled: boolean) =>
    apiClient.patch<User>('/users/me/cloud-backup', { enabled }),
  setAiProcessingConsent: (enabled: boolean) =>
    apiClient.patch<User>('/users/me/ai-processing-consent', { enabled }),
  setAiSummaryConsent: (enabled: boolean) =>
    apiClient.patch<User>('/users/me/ai-summary-consent', { enabled }),
}
