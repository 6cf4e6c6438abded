import { expect, test } from '@jest/globals'
import { act, waitFor } from '@testing-library/react-native'
import { tapNotification } from '@/platform/notifications.node'
import { currentPath, press, see, signIn, startApp } from './app'

test('a new person signs in, accepts the disclaimer and finds their address on the Me tab', async () => {
  await startApp()
  await signIn('mei@example.org')
  await press('我的')
  await see('mei@example.org')
})

test('a tapped reminder of a visit leads to it', async () => {
  await startApp()
  await see('今日')
  await act(() => tapNotification({ screen: 'visit-reminder' }))
  await waitFor(() => expect(currentPath()).toBe('/visit-reminder'))
})
