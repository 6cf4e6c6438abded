import { afterEach, expect, test } from '@jest/globals'
import { act, waitFor } from '@testing-library/react-native'
import { databases } from '@/platform/database'
import { clearKeyValue } from '@/platform/key-value.node'
import { tapNotification } from '@/platform/notifications.node'
import { currentPath, enterCode, openPath, press, see, signIn, startApp } from './app'

async function signOut() {
  await press('我的')
  await press('退出登录')
  await press('退出登录')
  await see('用邮箱验证码登录')
}

test('a new person signs in, accepts the disclaimer and finds their address on the Me tab', async () => {
  await startApp()
  await signIn('mei@example.org')
  await press('我的')
  await see('mei@example.org')
})
