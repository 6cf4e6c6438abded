import { expect, test } from '@jest/globals'
import { fireEvent, screen } from '@testing-library/react-native'
import { see, startApp } from './app'

test('every shared widget can be drawn, and every dialog and sheet opens', async () => {
  await startApp('./src/workshop')
  await see('Dialogs and sheets')
  // All words of the app itself are Chinese: these are the buttons that open the samples.
  const openers = screen.getAllByRole('button', { name: /^[a-z\d-]+$/ })
  expect(openers.length).toBeGreaterThan(10)
  for (const opener of openers) await fireEvent.press(opener)
})
