import { expect, test } from '@jest/globals'
import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { setInForeground } from '@/platform/app-state.node'
import { getLabHistoryRepairUiState } from '@/reports/repair-state'
import { sampleReport } from '../../dev-service/sample-report.ts'
import { currentPath, openPath, press, see, settle, signIn, startApp } from './app'

test('a repair never calls anybody out of a form, goes on behind the tabs and leads to the trends', async () => {
  await startApp()
  await signIn('mei@example.org')
  service.putPaper('mei@example.org', sampleReport('r1'))
  await openPath('/report/r1')
  await press('保存核对结果')
  await waitFor(() => expect(currentPath()).toBe('/upload'))

  await openPath('/personal-info')
  service.offerRepair('mei@example.org')
  // The service is asked when the person comes back to the app.
  setInForeground(true)
  await waitFor(() => expect(getLabHistoryRepairUiState().isAvailable).toBe(true))
  await settle()
  expect(currentPath()).toBe('/personal-info')
  await openPath('/me')
  await press('看看新功能')
  await press('下一步')
  await press('下一步')
  await see('1 张检验单')
  await press('开始重新校对')
  await press('在后台继续')

  await fireEvent.press(await screen.findByLabelText(/点击查看进度/))
  await press('返回应用')
  await press('查看趋势')
  await waitFor(() => expect(currentPath()).toBe('/metrics'))
})
