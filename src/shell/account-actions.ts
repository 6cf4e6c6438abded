import { setOnUnauthorized } from '@/account/api-client'
import { authApi } from '@/account/auth-api'
import type { AuthActions } from '@/account/auth-context'
import { clearLocalSession } from '@/account/local-session'
import { tokenStorage } from '@/account/token-storage'
import { deleteLocalAccountData } from '@/shell/account-cleanup'
import { startup } from '@/shell/app'
import { stopSignedInWork } from '@/shell/signed-in-work'

async function logout({ remote = true } = {}) {
  // The signed-in screens go first: nothing of them may act on an account that is half signed out.
  startup.signOut()
  const refreshToken = remote ? await tokenStorage.getRefresh().catch(() => null) : null
  await clearLocalSession()
    .then(tokenStorage.clear)
    .catch(() => {})
  // A session that the service doesn't hear of ends there by itself.
  if (refreshToken) void authApi.logout(refreshToken).catch(() => {})
}

export const accountActions: AuthActions = {
  logout,
  async deleteAccount() {
    const { userId } = startup.getState()
    if (!userId) throw new Error('DELETE_ACCOUNT_USER_REQUIRED')
    // The service refuses whatever is still under way, which must not sign out before all is gone.
    let isRefused = false
    setOnUnauthorized(() => {
      isRefused = true
    })
    try {
      await authApi.deleteAccount()
      stopSignedInWork()
      // What could not be deleted now is journalled and goes at the next start.
      await deleteLocalAccountData(userId).catch(() => {})
      await logout({ remote: false })
    } catch (error) {
      if (isRefused) startup.signOut()
      throw error
    } finally {
      setOnUnauthorized(startup.signOut)
    }
  },
  setCloudBackupSyncEnabled: startup.setCloudBackupEnabled,
  completeDisclaimer() {
    void startup.completeDisclaimer()
  },
}
