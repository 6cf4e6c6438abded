import { expect, jest, test } from '@jest/globals'
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { medicationsApi } from '@/medications/medication-store'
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

test('a link to another medicine opens over what is typed for this one', async () => {
  await startApp()
  await signIn()
  const { data } = await medicationsApi.create({ name: '羟氯喹' })
  await openPath('/med-edit')
  await fireEvent.changeText(screen.getByLabelText('药物名称'), 'Plaquenil')
  // Pressed twice, it opens once.
  for (let press = 0; press < 2; press++)
    await act(() => router.navigate(`/med-edit?id=${data.id}`))
  await waitFor(() => screen.getByDisplayValue('羟氯喹'))
  await act(() => router.back())
  await waitFor(() => screen.getByDisplayValue('Plaquenil'))
})
