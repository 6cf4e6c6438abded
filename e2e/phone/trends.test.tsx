import { expect, test } from '@jest/globals'
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { seedAllTrendsTestData } from '@/dev-seed/all-trends-data'
import { getDb } from '@/store/local-db'
import { trendsApi } from '@/trends/trends-api'
import { currentPath, openPath, press, see, settle, signIn, startApp } from './app'

test('from the list of all records into a report and back into the list', async () => {
  await startApp()
  await signIn()
  await seedAllTrendsTestData(await getDb())
  const { data } = await trendsApi.listUniversal()
  const { canonicalName } = data.find(({ displayName }) => displayName.startsWith('ANA'))!
  const trendPath = `/trends/universal/${encodeURIComponent(canonicalName)}`
  await openPath(trendPath)

  await press('全部 3 次记录')
  const [newest] = await screen.findAllByLabelText(/^\d.*，最新，.*，1:320，查看原始报告$/)
  await fireEvent.press(newest!)
  await waitFor(() => expect(currentPath()).toMatch(/^\/report\//))
  expect(screen.queryByText('全部记录')).toBeNull()

  // As a reminder does.
  await act(() => router.push('/meds'))
  await settle()
  expect(screen.queryByText('全部记录')).toBeNull()
  await act(() => router.back())
  await act(() => router.back())
  await see('全部记录')
  await press('×')
  await waitFor(() => expect(screen.queryByText('全部记录')).toBeNull())
})
