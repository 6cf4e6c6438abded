import { useEffect, useState } from 'react'
import {
  type AppPrivacySettings,
  loadAppPrivacySettings,
  saveAppPrivacySettings,
  subscribeAppPrivacySettings,
} from '@/account/privacy-settings'
import { hideReminderDetails, reconcileAllReminders } from '@/medications/reminders/reminder-engine'
import { alerts } from '@/platform/alerts'
import { t } from '@/ui/locale'

/** The switch that keeps medical details out of reminders. `change` is missing while it can't be turned. */
export function usePrivacyMode() {
  const [settings, setSettings] = useState<AppPrivacySettings | null>(null)
  const [isSaving, setSaving] = useState(false)

  useEffect(() => {
    // A value that is saved meanwhile is newer than the one being read.
    void loadAppPrivacySettings().then((stored) => setSettings((saved) => saved ?? stored))
    return subscribeAppPrivacySettings(setSettings)
  }, [])

  async function change(privacyModeEnabled: boolean) {
    setSaving(true)
    try {
      await saveAppPrivacySettings({ privacyModeEnabled, appLockEnabled: false })
    } catch {
      setSaving(false)
      return void alerts.show(
        t('privacyMode.settingFailedTitle'),
        t('privacyMode.settingFailedBody'),
      )
    }
    try {
      await (privacyModeEnabled ? hideReminderDetails() : reconcileAllReminders())
    } catch {
      void alerts.show(
        t('privacyMode.reminderRefreshFailedTitle'),
        t('privacyMode.reminderRefreshFailedBody'),
      )
    }
    setSaving(false)
  }
  return {
    isOn: settings?.privacyModeEnabled ?? false,
    change: settings && !isSaving ? change : undefined,
  }
}
