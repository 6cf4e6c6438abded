import { createContext, useContext } from 'react'

/** What a screen can do with the signed-in account. */
export interface AuthActions {
  /** Never fails; with `remote` false the service isn't told, as when it has no account any more. */
  logout(options?: { remote?: boolean }): Promise<void>
  /** Fails when the service refuses; then nothing is deleted and the person stays signed in. */
  deleteAccount(): Promise<void>
  /** To be called once the acceptance is stored. */
  completeDisclaimer(): void
}

export const AuthContext = createContext<AuthActions>({
  logout: async () => {},
  deleteAccount: async () => {},
  completeDisclaimer: () => {},
})

export function useAuth(): AuthActions {
  return useContext(AuthContext)
}
