import { expect, test } from '@jest/globals'
import { act, waitFor } from '@testing-library/react-native'
import { rememberLocalSession } from '@/account/local-session'
import { tokenStorage } from '@/account/token-storage'
import { tapNotification } from '@/platform/notifications.node'
import { acceptDisclaimer } from '@/shell/disclaimer-acceptance'
import { currentPath, see, settle, signIn, startApp } from './app'

test('the reminder that started the app opens its screen, which stays when the display size changes', async () => {
  const { accessToken, refreshToken } = service.signIn('mei@example.org')
  await tokenStorage.save(accessToken, refreshToken)
  await rememberLocalSession(accessToken, { id: 'mei' })
  await acceptDisclaimer()
  tapNotification({ screen: 'visit-reminder' })
  await startApp()
  await see('/visit-reminder')
  await settle()
  expect(currentPath()).toBe('/visit-reminder')
  // Android then builds all screens anew in the run that goes on.
  await startApp()
  await see('/visit-reminder')
  await settle()
  expect(currentPath()).toBe('/visit-reminder')
})

test('a tapped reminder of a visit leads to it, but not whoever signs in after it', async () => {
  await startApp()
  await see('用邮箱验证码登录')
  await act(() => tapNotification({ screen: 'visit-reminder' }))
  await signIn('mei@example.org')
  await settle()
  expect(currentPath()).toBe('/today')
  await act(() => tapNotification({ screen: 'visit-reminder' }))
  await waitFor(() => expect(currentPath()).toBe('/visit-reminder'))
})
