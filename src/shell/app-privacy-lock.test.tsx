// @vitest-environment jsdom
import { render, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { keyValue } from '@/platform/key-value'
import { AppPrivacyLock } from '@/shell/app-privacy-lock'

test('the screens load under a cover until the settings are read, whatever these say', async () => {
  const reading = Promise.withResolvers<string>()
  vi.spyOn(keyValue, 'get').mockReturnValue(reading.promise)
  render(
    <AppPrivacyLock>
      <button>今日</button>
    </AppPrivacyLock>,
  )
  screen.getByText('今日')
  expect(screen.queryByRole('button')).toBeNull()
  reading.resolve('{"privacyModeEnabled":true,"appLockEnabled":true}')
  await waitFor(() => screen.getByRole('button'))
})
