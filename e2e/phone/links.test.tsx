import { expect, jest, test } from '@jest/globals'
import { waitFor } from '@testing-library/react-native'
import {
  currentPath,
  openPath,
  press,
  rememberMei,
  see,
  signIn,
  startApp,
  takeComplaints,
} from './app'

jest.mock('@/backup-sync/cloud-backup-history-screen', () => ({
  CloudBackupHistoryScreen() {
    throw new Error('BROKEN')
  },
}))

test('after a screen has failed, also the one that the app was opened on, the way on leads to Today', async () => {
  await rememberMei()
  const link = '/cloud-backup-history'
  for (const open of [() => startApp({ link }), () => openPath(link)]) {
    await open()
    await see('页面暂时无法显示')
    expect(takeComplaints().join()).toContain('BROKEN')
    await press('重新尝试')
    await waitFor(() => expect(currentPath()).toBe('/today'))
    await see('今日')
  }
})

test('a link leads to a screen of the app or to Today, whatever it says', async () => {
  await startApp()
  await signIn()
  for (const [link, expected] of [
    // The toolkit brings pages of its own.
    ['/_sitemap', '/today'],
    ['/+not-found', '/today'],
    ['/metrics/lab/__proto__', '/metrics/lab/__proto__'],
    ['/metrics/constructor', '/metrics/constructor'],
    ['/metrics/manage/reassign?metricIds=a&metricIds=b', '/metrics/manage/reassign'],
  ] as const) {
    await openPath(link)
    expect([link, currentPath(), takeComplaints()]).toEqual([link, expected, []])
  }
})
