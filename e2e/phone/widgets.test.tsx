import { expect, test } from '@jest/globals'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { ExpoRoot } from 'expo-router'
import { getMockContext } from 'expo-router/testing-library'
import { DeviceEventEmitter, StyleSheet } from 'react-native'
import { TabScene, TabSceneTop } from '@/ui/tab-scene'
import { Text } from '@/ui/text'
import { openPath, press, see, startApp } from './app'

test('every shared widget can be drawn, and every dialog and sheet opens', async () => {
  await startApp({ routes: './src/workshop' })
  await see('Dialogs and sheets')
  // All words of the app itself are Chinese: these are the buttons that open the samples.
  const findOpeners = () => screen.getAllByRole('button', { name: /^[a-z\d-]+$/ })
  expect(findOpeners().length).toBeGreaterThan(10)
  for (const opener of findOpeners()) await fireEvent.press(opener)

  for (const [path, name] of [
    ['/reports', 'tall'],
    ['/report-line', 'trend'],
  ] as const) {
    await openPath(path)
    await see(name)
    for (const opener of findOpeners()) await fireEvent.press(opener)
  }
})

test('all values of a chart open from it, and the report of each from there', async () => {
  await startApp({ routes: './src/workshop' })
  await openPath('/line-charts')
  await see('暂无数值数据')
  await press('全部 40 次 ↗')
  await see('← 左右滑动查看全部 40 个点 →')
  await press('3月7日 最新')
  await see('采集 2026/03/07')
})

test('every kind of trend can be drawn, and all its records are listed', async () => {
  await startApp({ routes: './src/workshop' })
  await openPath('/trend-overviews')
  await press('1:160')
  await see('原始报告')
  await press('全部 200 次记录')
  await see('Every kind, long · 按结果类型分组')
})

test('a tab keeps clear of the keyboard from where it really stands', async () => {
  const index = () => (
    <TabSceneTop value={72}>
      <TabScene>
        <Text>note</Text>
      </TabScene>
    </TabSceneTop>
  )
  await render(<ExpoRoot context={getMockContext({ index })} location="/" />)
  const scene = () => screen.getByText('note').parent!
  const layout = { x: 0, y: 0, width: 360, height: 600 }
  await fireEvent(scene(), 'layout', { persist() {}, nativeEvent: { layout } })
  await act(
    () => void DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates: { screenY: 400 } }),
  )
  await waitFor(() => expect(StyleSheet.flatten(scene().props.style).paddingBottom).toBe(272))
})

test('a screen reader says by itself what has just come up', async () => {
  const index = () => (
    <>
      <Text role="alert">failure</Text>
      <Text aria-live="polite">change</Text>
    </>
  )
  await render(<ExpoRoot context={getMockContext({ index })} location="/" />)
  for (const text of ['failure', 'change'])
    expect(screen.getByText(text).props.accessibilityLiveRegion).toBe('polite')
})
