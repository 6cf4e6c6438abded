import { expect, test } from '@jest/globals'
import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { checkInsApi } from '@/check-in/check-in-store'
import { addDays } from '@/store/calendar-days'
import { todayISO } from '@/store/ids-and-times'
import { openPath, press, see, signIn, startApp } from './app'

test('a person looks back on their days, opens one and finds another by a word', async () => {
  await startApp()
  await signIn()
  const daysAgo = (days: number, note: string) =>
    checkInsApi.upsertToday({
      date: addDays(todayISO(), -days),
      medications: [],
      symptoms: { mood: 'calm', rash: true },
      note,
    })
  await daysAgo(1, '下午散步半小时')
  await daysAgo(40, '晒太阳后脸颊发红')

  await openPath('/timeline')
  await see('今天还没记录')
  await waitFor(() => expect(screen.getAllByText('平和 · 有红疹')).toHaveLength(2))
  await fireEvent.press(screen.getAllByLabelText('展开日常记录')[0]!)
  await see('下午散步半小时')
  await press('收起')
  await waitFor(() => expect(screen.queryByText('下午散步半小时')).toBeNull())

  await press('就诊')
  await see('还没有就诊记录')
  await fireEvent.press(screen.getByLabelText('搜索', { exact: true }))
  await fireEvent.changeText(await screen.findByPlaceholderText(/搜索记录/), '太阳')
  await see('1 条记录')
  await see('晒太阳后脸颊发红')
  await press('取消')
  await see('还没有就诊记录')
})
