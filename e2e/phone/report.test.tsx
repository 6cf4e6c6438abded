import { expect, test } from '@jest/globals'
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { listLocalObservationsByReport } from '@/reports/lab-report-store'
import { sampleReport } from '../../dev-service/sample-report.ts'
import { currentPath, openPath, press, see, signIn, startApp } from './app'

test('a report is checked, corrected and saved, and later corrected once more and explained', async () => {
  await startApp()
  await signIn('mei@example.org')
  service.putPaper('mei@example.org', sampleReport('r1'))
  await openPath('/report/r1')
  await correct('补体C3', '0.62', '0.92')
  // As the phone's own way back does it.
  await act(() => router.back())
  await press('继续编辑')
  expect(currentPath()).toBe('/report/r1')
  await press('保存核对结果')
  await waitFor(() => expect(currentPath()).toBe('/upload'))

  await openPath('/report/r1')
  await see('已保存报告')
  await correct('补体C3', '0.92', '0.93')
  await press('保存修改')
  await waitFor(async () => {
    const results = await listLocalObservationsByReport('r1')
    expect(results.find(({ indicatorKey }) => indicatorKey === 'c3')?.rawValue).toBe('0.93')
  })

  await openPath('/metrics/activity')
  await fireEvent.press(await screen.findByLabelText('了解补体C3'))
  await see('可能会偏高或偏低的原因')
  await press('继续了解')
  await see('复诊时可以这样问')
  await press('来源与版本')
  await screen.findByText(/Complement Blood Test/)
  await press('关闭')
  await waitFor(() => expect(screen.queryByText('来源与版本')).toBeNull())
})

async function correct(name: string, before: string, after: string) {
  await fireEvent.press(await screen.findByLabelText(new RegExp(`^核对 ${name}`)))
  await waitFor(() => screen.getByDisplayValue(before))
  await fireEvent.changeText(screen.getByDisplayValue(before), after)
  await press('保存')
  await screen.findByLabelText(new RegExp(`^核对 ${name}，结果 ${after}`))
}
