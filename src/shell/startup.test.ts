import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { User } from '@/account/auth-api'
import { createStartup, type StartupBackup, type StartupServices } from '@/shell/startup'
import { changeAccountSession } from '@/store/account-session'

const mei = { id: 'mei', email: 'mei@example.org', cloudBackupEnabled: false } as User
const ana = { id: 'ana', email: 'ana@example.org', cloudBackupEnabled: false } as User

/** A person who used the app before: remembered, past every gate. */
function returning(changes: Partial<StartupServices> = {}) {
  const services: StartupServices = {
    takeWindow: async () => {},
    cleanUp: async () => {},
    readAccessToken: async () => 'token',
    readLocalSession: async () => ({ id: 'mei', email: null }),
    rememberLocalSession: async () => {},
    fetchUser: async () => mei,
    selectAccount: (userId) => changeAccountSession(userId),
    leaveAccount: () => changeAccountSession(null),
    isRecordCutOff: async () => false,
    hasAcceptedDisclaimer: async () => true,
    hasSeenOnboarding: async () => true,
    markOnboardingSeen: async () => {},
    hasSeenTimelineRecordsIntro: async () => true,
    markTimelineRecordsIntroSeen: async () => {},
    hasMandatoryRepair: async () => false,
    preloadTabs: async () => {},
    runStartupBackup: async () => ({ mode: 'background' }),
    retryBackup: async () => ({ state: 'complete' }),
    startPostBackupWork: vi.fn<StartupServices['startPostBackupWork']>(),
    ...changes,
  }
  return { startup: createStartup(services), services }
}

function later<Value>() {
  let resolve!: (value: Value) => void
  let reject!: (error: Error) => void
  const promise = new Promise<Value>((yes, no) => {
    resolve = yes
    reject = no
  })
  return { promise, resolve, reject }
}

beforeEach(() => {
  vi.useFakeTimers()
  changeAccountSession(null)
})
afterEach(() => {
  vi.useRealTimers()
})

it.each<[string, Partial<StartupServices>, string]>([
  ['no token', { readAccessToken: async () => null }, 'unauthenticated'],
  ['a remembered account', { fetchUser: () => new Promise(() => {}) }, 'authenticated'],
  ['no disclaimer yet', { hasAcceptedDisclaimer: async () => false }, 'disclaimer'],
  ['no onboarding yet', { hasSeenOnboarding: async () => false }, 'onboarding'],
  [
    'a repair before everything else',
    { hasSeenOnboarding: async () => false, hasMandatoryRepair: async () => true },
    'updateIntro',
  ],
  [
    'nothing remembered and no network',
    { readLocalSession: async () => null, fetchUser: () => Promise.reject(new Error('Network')) },
    'unauthenticated',
  ],
  [
    'an id that could name another file',
    { readLocalSession: async () => null, fetchUser: async () => ({ ...mei, id: '../ana' }) },
    'unauthenticated',
  ],
  [
    'a failed clean-up of a deleted account',
    { cleanUp: () => Promise.reject(new Error('busy')) },
    'authenticated',
  ],
])('starts with %s', async (_, changes, root) => {
  const { startup } = returning(changes)
  await startup.restore()
  expect(startup.getState().root).toBe(root)
})

it('does nothing before it has the window, and says after a moment that another one has the app', async () => {
  const window = later<void>()
  const readAccessToken = vi.fn(async () => null)
  const cleanUp = vi.fn(async () => {})
  const { startup } = returning({
    takeWindow: () => window.promise,
    readAccessToken,
    cleanUp,
  })
  const restored = startup.restore()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(startup.getState()).toMatchObject({ root: 'loading', isOpenElsewhere: true })
  expect([readAccessToken, cleanUp].flatMap(({ mock }) => mock.calls)).toEqual([])
  window.resolve()
  await restored
  expect(startup.getState()).toMatchObject({ root: 'unauthenticated', isOpenElsewhere: false })
})

it('restores once, however often the phone builds the screens anew', async () => {
  const { startup } = returning()
  await startup.restore()
  startup.signOut()
  await startup.restore()
  expect(startup.getState().root).toBe('unauthenticated')
})

it.each<[string, Partial<StartupServices>, 'completeDisclaimer' | 'finishOnboarding']>([
  ['disclaimer', { hasAcceptedDisclaimer: async () => false }, 'completeDisclaimer'],
  ['onboarding', { hasSeenOnboarding: async () => false }, 'finishOnboarding'],
])('opens nothing when the person signs out at the gate %s', async (gate, changes, pass) => {
  const preloading = later<void>()
  const { startup, services } = returning({ ...changes, preloadTabs: () => preloading.promise })
  await startup.restore()
  expect(startup.getState().root).toBe(gate)
  services.hasAcceptedDisclaimer = async () => true
  const passing = startup[pass]()
  await vi.advanceTimersByTimeAsync(0)
  startup.signOut()
  preloading.resolve()
  await passing
  // The gate's own screen may store the person's answer for longer than they stay signed in.
  await startup[pass]()
  expect(startup.getState().root).toBe('unauthenticated')
})

it('opens the tab that the person asks for after a repair was introduced', async () => {
  const { startup } = returning()
  await startup.restore()
  startup.offerUpdateIntro()
  expect(startup.getState().root).toBe('updateIntro')
  await startup.finishUpdateIntro('metrics')
  expect(startup.getState()).toMatchObject({ root: 'authenticated', opening: { tab: 'metrics' } })
})

it('leads from the repair through the gates that a new phone has yet to show', async () => {
  const { startup } = returning({
    readAccessToken: async () => null,
    hasMandatoryRepair: async () => true,
    hasAcceptedDisclaimer: async () => false,
    markTimelineRecordsIntroSeen: () => Promise.reject(new Error('disk full')),
  })
  await startup.restore()
  await startup.completeSignIn()
  expect(startup.getState().root).toBe('updateIntro')
  await startup.finishUpdateIntro()
  expect(startup.getState().root).toBe('disclaimer')
})

it('lets nobody wait long for the data of the tabs', async () => {
  const { startup } = returning({
    readAccessToken: async () => null,
    preloadTabs: () => new Promise(() => {}),
  })
  await startup.restore()
  void startup.completeSignIn()
  await vi.advanceTimersByTimeAsync(500)
  expect(startup.getState().root).toBe('authenticated')
})

it('drops the late confirmation of an account that has signed out', async () => {
  const answer = later<User>()
  const { startup, services } = returning({ fetchUser: () => answer.promise })
  await startup.restore()
  startup.signOut()
  answer.resolve({ ...mei, cloudBackupEnabled: true })
  await vi.runAllTimersAsync()
  expect(startup.getState()).toMatchObject({ root: 'unauthenticated', cloudBackupEnabled: false })
  expect(services.startPostBackupWork).not.toHaveBeenCalled()
})

/** An account that was opened while nobody could reach the service. */
async function startOffline() {
  let isOnline = false
  const fetchUser = vi.fn(async () => {
    if (!isOnline) throw new Error('Network')
    return { ...mei, cloudBackupEnabled: true }
  })
  const { startup, services } = returning({ fetchUser })
  await startup.restore()
  return { startup, services, fetchUser, goOnline: () => (isOnline = true) }
}

it('asks for an account that was opened offline by itself, ever less often', async () => {
  const { startup, fetchUser, goOnline } = await startOffline()
  const asked: number[] = []
  for (const minutes of [1, 1, 10, 60]) {
    await vi.advanceTimersByTimeAsync(minutes * 60_000)
    asked.push(fetchUser.mock.calls.length)
  }
  expect(asked).toEqual([3, 3, 5, 11])
  goOnline()
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(startup.getState().cloudBackupEnabled).toBe(true)
  await vi.runAllTimersAsync()
  expect(fetchUser).toHaveBeenCalledTimes(12)
})

it('confirms an account that was opened offline as soon as the service answers', async () => {
  const { startup, services, goOnline } = await startOffline()
  startup.tryAgain()
  await vi.advanceTimersByTimeAsync(0)
  expect(startup.getState()).toMatchObject({ root: 'authenticated', cloudBackupEnabled: false })
  goOnline()
  startup.tryAgain()
  startup.tryAgain()
  await vi.advanceTimersByTimeAsync(0)
  expect(startup.getState().cloudBackupEnabled).toBe(true)
  expect(services.startPostBackupWork).toHaveBeenCalledTimes(1)
})

it('does what another phone has switched at the next return to the app, also in the start after that', async () => {
  const rememberLocalSession = vi.fn<StartupServices['rememberLocalSession']>(async () => {})
  const { startup, services } = returning({ rememberLocalSession })
  await startup.restore()
  await vi.runAllTimersAsync()
  for (const cloudBackupEnabled of [true, false]) {
    const user = { ...mei, cloudBackupEnabled }
    services.fetchUser = async () => user
    startup.tryAgain()
    await vi.advanceTimersByTimeAsync(0)
    expect(startup.getState()).toMatchObject({ root: 'authenticated', cloudBackupEnabled })
    expect(rememberLocalSession).toHaveBeenLastCalledWith('token', user)
  }
  expect(services.startPostBackupWork).toHaveBeenCalledTimes(1)
})

it('never takes the answer for another account', async () => {
  const { startup, services } = returning({ fetchUser: async () => ana })
  await startup.restore()
  await vi.runAllTimersAsync()
  expect(startup.getState().userId).toBe('mei')
  expect(services.startPostBackupWork).not.toHaveBeenCalled()
})

it('tells the sign-in screen what failed and leaves no account open behind it', async () => {
  const { startup } = returning({
    readAccessToken: async () => null,
    hasSeenOnboarding: () => Promise.reject(new Error('store')),
  })
  await startup.restore()
  await expect(startup.completeSignIn()).rejects.toThrow('store')
  expect(startup.getState()).toMatchObject({ root: 'unauthenticated', userId: null })
})

/** Signs in an account whose start-up backup ends as given. */
async function signInWithBackup(
  backup: StartupBackup,
  retryBackup: StartupServices['retryBackup'] = async () => ({ state: 'retry_scheduled' }),
) {
  const retry = vi.fn(retryBackup)
  const { startup, services } = returning({
    readLocalSession: async () => null,
    fetchUser: async () => ({ ...mei, cloudBackupEnabled: true }),
    runStartupBackup: async () => backup,
    retryBackup: retry,
  })
  await startup.restore()
  return { startup, retry, startPostBackupWork: services.startPostBackupWork }
}

it('frees the app once when a slow backup and a retry by hand both succeed', async () => {
  const completion = later<{ state: string }>()
  const { startup, startPostBackupWork } = await signInWithBackup(
    { mode: 'timed_out', result: { state: 'retry_scheduled' }, completion: completion.promise },
    async () => ({ state: 'complete' }),
  )
  expect(startup.getState().blocking).not.toBeNull()
  await startup.retryBackup()
  completion.resolve({ state: 'complete' })
  await vi.runAllTimersAsync()
  expect(startup.getState()).toMatchObject({ root: 'authenticated', blocking: null })
  expect(startPostBackupWork).toHaveBeenCalledTimes(1)
})

it('retries three times by itself, after 10, 30 and 120 seconds', async () => {
  const { retry } = await signInWithBackup({
    mode: 'settled',
    result: { state: 'retry_scheduled', nextRetryAt: 'soon' },
  })
  const retriesAfter: number[] = []
  for (const waitMs of [9_999, 1, 29_999, 1, 119_999, 1, 999_999]) {
    await vi.advanceTimersByTimeAsync(waitMs)
    retriesAfter.push(retry.mock.calls.length)
  }
  expect(retriesAfter).toEqual([0, 1, 1, 2, 2, 3, 3])
})

it('waits for the person where no time can help', async () => {
  const { startup, retry } = await signInWithBackup({
    mode: 'settled',
    result: { state: 'quota_exceeded' },
  })
  await vi.advanceTimersByTimeAsync(10_000_000)
  expect(retry).not.toHaveBeenCalled()
  expect(startup.getState().blocking).toEqual({ state: 'quota_exceeded' })
})

/** Starts offline with a record of which only a part has come. */
async function startCutOff(changes: Partial<StartupServices> = {}) {
  const { startup, services } = returning({
    isRecordCutOff: async () => true,
    fetchUser: () => Promise.reject(new Error('Network')),
    runStartupBackup: async () => ({
      mode: 'settled',
      result: { state: 'retry_scheduled', errorCode: 'SYNC_NETWORK_UNAVAILABLE' },
    }),
    ...changes,
  })
  await startup.restore()
  return { startup, services }
}

it('shows nothing of a record that was cut off on its way before the network brings the rest', async () => {
  const { startup, services } = await startCutOff()
  expect(startup.getState()).toMatchObject({ userId: 'mei', isRestoringBackup: false })
  expect(startup.getState().blocking).not.toBeNull()
  startup.tryAgain()
  await vi.advanceTimersByTimeAsync(0)
  expect(startup.getState()).toMatchObject({ root: 'authenticated', blocking: null })
  expect(services.startPostBackupWork).toHaveBeenCalledExactlyOnceWith({
    id: 'mei',
    cloudBackupEnabled: true,
  })
})

it('asks whoever is refused meanwhile to sign in, and keeps nobody who has switched the backup off', async () => {
  let token: string | null = 'token'
  const refused = await startCutOff({
    readAccessToken: async () => token,
    fetchUser: async () => {
      token = null
      throw new Error('401')
    },
  })
  expect(refused.startup.getState()).toMatchObject({ root: 'unauthenticated', blocking: null })
  const off = await startCutOff({
    readLocalSession: async () => ({ id: 'mei', email: null, cloudBackupEnabled: false }),
  })
  expect(off.startup.getState()).toMatchObject({ root: 'authenticated', blocking: null })
})

it('ends the waiting screen and its retries with the sign-out', async () => {
  const { startup, retry } = await signInWithBackup({
    mode: 'settled',
    result: { state: 'retry_scheduled' },
  })
  startup.signOut()
  await vi.advanceTimersByTimeAsync(10_000_000)
  expect(retry).not.toHaveBeenCalled()
  expect(startup.getState()).toMatchObject({ root: 'unauthenticated', blocking: null })
})
