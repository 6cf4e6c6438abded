import { expect, it, vi } from 'vitest'
import {
  APP_PRIVACY_SETTINGS_KEY,
  loadAppPrivacySettings,
  privateReminderCopy,
  saveAppPrivacySettings,
  subscribeAppPrivacySettings,
} from '@/account/privacy-settings'
import { keyValue } from '@/platform/key-value'

it('tells every screen of a change once it is stored, and of none that is not', async () => {
  const listener = vi.fn<() => void>()
  const unsubscribe = subscribeAppPrivacySettings(listener)
  const on = { privacyModeEnabled: true, appLockEnabled: false }
  vi.spyOn(keyValue, 'set').mockRejectedValueOnce(new Error('full'))
  await expect(saveAppPrivacySettings(on)).rejects.toThrow('full')
  expect(listener).not.toHaveBeenCalled()

  await saveAppPrivacySettings({ ...on, appLockEnabled: true })
  expect(listener.mock.calls).toEqual([[on]])
  expect(await loadAppPrivacySettings()).toEqual(on)
  unsubscribe()
  await saveAppPrivacySettings(on)
  expect(listener).toHaveBeenCalledTimes(1)
})

it.each(['{"privacyModeEnabled":"true"}', 'null', '[]', '{'])('reads %s as off', async (stored) => {
  await keyValue.set(APP_PRIVACY_SETTINGS_KEY, stored)
  expect((await loadAppPrivacySettings()).privacyModeEnabled).toBe(false)
})

it('says nothing of health on a locked phone, whatever the reminder is for', () => {
  const titles = ['medication', 'refill', 'visit', 'new kind'].map(
    (kind) => privateReminderCopy(kind).title,
  )
  expect(titles).toEqual(['日常提醒', '准备提醒', '日程提醒', '日程提醒'])
})
