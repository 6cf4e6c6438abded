import { expect, test } from '@jest/globals'
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { markDirty } from '@/store/view-dirty-flags'
import { trendsApi } from '@/trends/trends-api'
import { createUserMetric } from '@/user-metrics/repository'
import { currentPath, openPath, press, see, signIn, startApp } from './app'

async function weigh(displayName: string, result: string) {
  await createUserMetric({
    displayName,
    valueKind: 'numeric',
    standardUnitRaw: 'kg',
    referenceLow: null,
    referenceHigh: null,
    initialEntry: {
      observedDate: '2026-01-05',
      resultRaw: result,
      normalizedValue: Number(result),
    },
  })
  // The tab may have read its list by now.
  markDirty('metrics')
}

async function listTrends() {
  const { data } = await trendsApi.listUniversal()
  return data.map(({ displayName, count }) => `${displayName} ${count}`).sort()
}
const idOf = async (name: string) =>
  (await trendsApi.listUniversal()).data.find(({ displayName }) => displayName === name)!
    .canonicalName

test('two metrics become one trend and two again, and a value moves from one to the other', async () => {
  await startApp()
  await signIn()
  await weigh('晨重', '52.5')
  await weigh('体重', '53')

  await openPath('/metrics?page=allTrends')
  await press('指标合并')
  await press('晨重')
  await press('体重')
  await press('下一步')
  await press('修改名称')
  await fireEvent.changeText(screen.getByPlaceholderText('或输入自定义名称'), '我的体重')
  await press('确认合并')
  await waitFor(() => expect(currentPath()).toBe('/metrics'))
  expect(await listTrends()).toEqual(['我的体重 2'])

  await openPath(`/metrics/manage/${encodeURIComponent(await idOf('我的体重'))}`)
  await see('包含的项目')
  await fireEvent.changeText(screen.getByLabelText('趋势显示名称'), '晨重量')
  await act(() => router.back())
  await press('取消')
  await press('保存名称')
  await waitFor(() => expect(screen.queryByText('名称尚未保存')).toBeNull())
  expect(await listTrends()).toEqual(['晨重量 2'])
  await press('解除全部合并')
  await press('解除合并')
  await waitFor(() => expect(currentPath()).toBe('/metrics'))
  // The name that the person gave last stays.
  expect(await listTrends()).toEqual(['体重 1', '晨重量 1'])

  await openPath(`/metrics/manage/${encodeURIComponent(await idOf('晨重量'))}`)
  await press('调整记录')
  await press('全选')
  await fireEvent.changeText(await screen.findByPlaceholderText('搜索趋势或重点指标'), '体重')
  await press('体重')
  await press('调整 1 条记录')
  await press('确认')
  await waitFor(() => expect(currentPath()).toMatch(/^\/metrics\/manage\/group/))
  expect(await listTrends()).toEqual(['体重 2', '晨重量 0'])
})
