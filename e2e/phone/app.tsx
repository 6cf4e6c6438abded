import { format } from 'node:util'
import { afterEach, beforeEach, jest } from '@jest/globals'
import { act, cleanup, configure, fireEvent, render, screen } from '@testing-library/react-native'
import Constants from 'expo-constants'
import { ExpoRoot, router } from 'expo-router'
import { getRouteInfoFromState } from 'expo-router/build/global-state/getRouteInfoFromState'
import { navigationRef } from 'expo-router/build/global-state/navigationRef'
import { getMockContext } from 'expo-router/testing-library'
import type { TestInstance } from 'test-renderer'
import { rememberLocalSession } from '@/account/local-session'
import { tokenStorage } from '@/account/token-storage'
import { alerts } from '@/platform/alerts'
import { clearKeyValue } from '@/platform/key-value.node'
import { resetNotifications } from '@/platform/notifications.node'
import { clearSecureStore } from '@/platform/secure-store.node'
import { startup } from '@/shell/app'
import { acceptDisclaimer } from '@/shell/disclaimer-acceptance'
import { onboardingSeen, timelineRecordsIntroSeen } from '@/shell/seen-introductions'
import type { startService } from '../../dev-service/service.ts'

declare global {
  /** The stand-in service that the app under test speaks to. */
  var service: Awaited<ReturnType<typeof startService>>
  /** As app.config.ts makes it. */
  var appConfig: object
}

// A build carries it, and the router asks it which routes there are.
Object.assign(Constants, { __rawManifest_TEST: appConfig })

// A limit is there to end what hangs: on a busy machine everything takes longer.
const PATIENCE_MS = 60_000
configure({ asyncUtilTimeout: PATIENCE_MS })

/** Here React tells of text outside of Text, which ends the app on a phone, of missing keys and broken screens. */
const complaints: string[] = []
jest.spyOn(console, 'error').mockImplementation((...words) => {
  complaints.push(format(...words).slice(0, 1000))
})
export const takeComplaints = () => complaints.splice(0)

beforeEach(() => {
  // React draws when it finds the time, as in the app, and not only when a test says so.
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false })
})
afterEach(async () => {
  await cleanup()
  service.resetSteering()
  // The next test begins on a new phone.
  startup.signOut()
  clearKeyValue()
  clearSecureStore()
  resetNotifications()
  const said = takeComplaints()
  if (said.length > 0) throw new Error(said.join('\n\n'))
})

/** Starts the app, or starts it again with all that it has stored. */
export async function startApp({ routes = './src/routes', link = '/' } = {}) {
  await cleanup()
  await render(<ExpoRoot context={getMockContext(routes)} location={link} />)
}

/** Mei used the app before. Only the first start of a run finds her signed in. */
export async function rememberMei() {
  const { accessToken, refreshToken } = service.signIn('mei@example.org')
  await tokenStorage.save(accessToken, refreshToken)
  await rememberLocalSession(accessToken, { id: 'mei' })
  await onboardingSeen.set('mei')
  await timelineRecordsIntroSeen.set('mei')
  await acceptDisclaimer()
}

export const currentPath = () => getRouteInfoFromState(navigationRef.getRootState()).pathname

/** Opens a path from the tabs. */
export async function openPath(path: string) {
  // Some screens have a way out of their own, to another one on top of the tabs.
  while (router.canDismiss()) {
    await act(() => router.dismissAll())
    // And some ask first. Their last button leaves them.
    const question = alerts.current()
    if (question) await act(() => alerts.answer(question, question.buttons.length - 1))
  }
  await act(() => router.navigate(path))
  await settle()
}

/** Waits until nothing more changes on the screen, and for a while until no spinner turns there. */
export async function settle() {
  // A list also keeps what it was told to draw around its rows, which leads in a circle.
  const withoutParts = (name: string, value: unknown) =>
    /^refreshControl$|^List\w+Component$/.test(name) ? undefined : value
  const read = () => JSON.stringify(screen.toJSON(), withoutParts)
  const patienceEnds = performance.now() + 5000
  const isLoading = (drawn: string) =>
    drawn.includes('"progressbar"') && performance.now() < patienceEnds
  let before: string
  let drawn = read()
  do {
    before = drawn
    await new Promise((done) => setTimeout(done, 50))
    drawn = read()
  } while (drawn !== before || isLoading(drawn))
}

/** Looks at a screen on which nothing new comes up. On a busy machine they take longer, as the app itself does. */
const LAST_LOOKS = 200

/** Waits until the text stands there, or says what does. */
export async function see(text: string | RegExp) {
  const missing = new Error(`No “${text}” there`)
  // It is the journey's line that is shown, not one of these.
  Error.captureStackTrace(missing, see)
  const patienceEnds = performance.now() + PATIENCE_MS
  let shown = ''
  for (let looks = 0; screen.queryAllByText(text).length === 0; looks++) {
    const before = shown
    shown = `${currentPath()} shows: ${listTexts().join(' | ')}`
    if (shown !== before || screen.queryAllByRole('progressbar').length > 0) looks = 0
    if (looks === LAST_LOOKS || performance.now() > patienceEnds) {
      const told = `${missing.message}. ${shown.slice(0, 1000)}`
      missing.stack = missing.stack!.replace(missing.message, told)
      missing.message = told
      throw missing
    }
    await new Promise((done) => setTimeout(done, 50))
  }
}

function listTexts() {
  const read = ({ children }: TestInstance): string =>
    children.map((child) => (typeof child === 'string' ? child : read(child))).join('')
  return [...new Set(screen.queryAllByText(/\S/).map(read))]
}

/** Of several equal texts it presses the last one, which lies on top. */
export async function press(text: string | RegExp) {
  await see(text)
  // Looked for anew: the screen may have been drawn again since, and what is gone takes no press.
  await fireEvent.press(screen.getAllByText(text).at(-1)!)
}

/** Signs in with a code; what comes next depends on who it is and on the device. */
export async function enterCode(email: string) {
  await press('用邮箱验证码登录')
  await fireEvent.changeText(screen.getByPlaceholderText(/@/), email)
  await press('获取验证码')
  await see(`已发送至 ${email}`)
  await fireEvent.changeText(screen.getByLabelText(/验证码/), service.lastSignInCode(email))
  await press('验证并继续')
}

/** Leaves the greeting and the slides that an account sees at its first sign-in on a device. */
export async function passIntroduction() {
  await press('好的')
  await press('跳过')
}

/** Signs in for the first time, accepts the disclaimer and ends on the Today tab. */
export async function signIn(email = 'mei@example.org') {
  await enterCode(email)
  await passIntroduction()
  await press('我已了解，开始使用')
  await see('今日')
}
