import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { AnnouncementBanner } from '@/onboarding/announcements/announcement-banner'
import { AnnouncementDialog } from '@/onboarding/announcements/announcement-dialog'
import {
  applyAnnouncementVisibility,
  loadAnnouncementState,
  markAnnouncementRead,
  markBannerDismissed,
} from '@/onboarding/announcements/answered-announcements'
import {
  type CurrentAnnouncements,
  getCurrentAnnouncements,
} from '@/onboarding/announcements/current-announcements'
import { links } from '@/platform/links'

const NONE: CurrentAnnouncements = { dialog: null, banner: null }

/** News from the makers, on the screen that it stands on. */
export function InAppAnnouncements({ enabled }: { enabled: boolean }) {
  const [{ dialog, banner }, setVisible] = useState(NONE)
  const isInFront = useIsFocused()
  useEffect(() => {
    if (!enabled) return
    let isWanted = true
    Promise.all([getCurrentAnnouncements(), loadAnnouncementState()])
      .then(([current, state]) => {
        if (isWanted) setVisible(applyAnnouncementVisibility(current, state))
      })
      // Without network there is no news; the next opening asks again.
      .catch(() => {})
    return () => {
      isWanted = false
      setVisible(NONE)
    }
  }, [enabled])
  if (!enabled) return null

  function acknowledge() {
    void markAnnouncementRead(dialog?.id)
    setVisible({ dialog: null, banner })
  }

  function answerOtherwise() {
    if (dialog?.secondaryAction !== 'link' || !dialog.linkUrl)
      return setVisible({ dialog: null, banner })
    // The address comes from outside: only pages are opened.
    if (/^https?:\/\//i.test(dialog.linkUrl)) void links.open(dialog.linkUrl).catch(() => {})
  }

  function dismiss() {
    void markBannerDismissed(banner?.id)
    setVisible({ dialog, banner: null })
  }
  return (
    <>
      <AnnouncementDialog
        announcement={isInFront ? dialog : null}
        onAcknowledge={acknowledge}
        onSecondary={answerOtherwise}
      />
      {banner && !dialog && <AnnouncementBanner announcement={banner} onClose={dismiss} />}
    </>
  )
}
