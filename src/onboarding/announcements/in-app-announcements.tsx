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

/** News from the makers. It is asked for each time that this is shown anew. */
export function InAppAnnouncements() {
  const [{ dialog, banner }, setVisible] = useState(NONE)
  const isInFront = useIsFocused()
  useEffect(() => {
    let isWanted = true
    Promise.all([getCurrentAnnouncements(), loadAnnouncementState()])
      .then(([current, state]) => {
        if (isWanted) setVisible(applyAnnouncementVisibility(current, state))
      })
      // Without network there is no news; the next opening asks again.
      .catch(() => {})
    return () => {
      isWanted = false
    }
  }, [])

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
