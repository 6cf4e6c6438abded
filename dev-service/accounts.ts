import { Hono } from 'hono'
import type { AccountStore } from './account-store.ts'
import {
  flag,
  readBody,
  ServiceError,
  text,
  type ServiceContext,
  type ServiceEnv,
  type ServiceTools,
} from './endpoints.ts'
import type { SessionStore } from './session-store.ts'
import type { SignInCodes } from './sign-in-codes.ts'

export interface AccountStores {
  accounts: AccountStore
  sessions: SessionStore
  codes: SignInCodes
  sendCode: (email: string, code: string) => void
}

const emailAddress = (value: unknown) => {
  const address = text(value)?.trim().toLowerCase()
  return address && address.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address)
    ? address
    : undefined
}

const sixDigits = (value: unknown) =>
  typeof value === 'string' && /^[0-9]{6}$/.test(value) ? value : undefined

export function accountEndpoints({ signedIn }: ServiceTools, stores: AccountStores) {
  const { accounts, sessions, codes, sendCode } = stores
  const app = new Hono<ServiceEnv>()

  app.post('/auth/email/request-code', async (c) => {
    const { email } = await readBody(c, { email: emailAddress })
    sendCode(email, codes.issue(email))
    return c.body(null, 204)
  })

  app.post('/auth/email/verify', async (c) => {
    const { email, code } = await readBody(c, { email: emailAddress, code: sixDigits })
    codes.spend(email, code)
    return c.json(sessions.start(accounts.idFor(email)))
  })

  app.post('/auth/refresh', async (c) => {
    const { refreshToken } = await readBody(c, { refreshToken: text })
    return c.json(sessions.renew(refreshToken))
  })

  // The refresh token alone names the session: the app has cleared its tokens when it asks for this.
  app.post('/auth/logout', async (c) => {
    const { refreshToken } = await readBody(c, { refreshToken: text })
    sessions.endOf(refreshToken)
    return c.body(null, 204)
  })

  app.get('/auth/me', (c) => c.json(signedIn(c)))

  app.delete('/auth/me', (c) => {
    accounts.remove(signedIn(c).id)
    return c.body(null, 204)
  })

  app.post('/account/email/bind', async (c) => {
    const { email, code } = await readBody(c, { email: emailAddress, code: sixDigits })
    const { id } = signedIn(c)
    codes.spend(email, code)
    if (!accounts.bindEmail(id, email)) {
      throw new ServiceError(409, 'EMAIL_IN_USE', 'The address belongs to another account.')
    }
    return c.json({ emailLoginAddress: email })
  })

  const changeSetting = (change: (id: string, enabled: boolean) => void) => {
    return async (c: ServiceContext) => {
      const { enabled } = await readBody(c, { enabled: flag })
      change(signedIn(c).id, enabled)
      return c.json(signedIn(c))
    }
  }
  app.patch('/users/me/cloud-backup', changeSetting(accounts.setCloudBackup))
  app.patch(
    '/users/me/ai-processing-consent',
    changeSetting((id, agreed) => accounts.setConsent(id, 'processing', agreed)),
  )
  app.patch(
    '/users/me/ai-summary-consent',
    changeSetting((id, agreed) => accounts.setConsent(id, 'summary', agreed)),
  )

  return app
}
