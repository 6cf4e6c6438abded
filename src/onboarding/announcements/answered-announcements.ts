import type { CurrentAnnouncements } from '@/onboarding/announcements/current-announcements'
import { keyValue } from '@/platform/key-value'
import { parseStoredList } from '@/store/stored-json'
import { createQueue } from '@/store/write-queue'

const readDialogsKey = 'announcement_read_ids_v1'
const dismissedBannersKey = 'announcement_banner_dismissed_ids_v1'
const mostRemembered = 80

export interface AnnouncementState {
  readDialogIds: ReadonlySet<string>
  dismissedBannerIds: ReadonlySet<string>
}

/** What people on this phone have answered, whoever was signed in. */
export async function loadAnnouncementState(): Promise<AnnouncementState> {
  const [readDialogIds, dismissedBannerIds] = await Promise.all([
    readIds(readDialogsKey),
    readIds(dismissedBannersKey),
  ])
  return { readDialogIds, dismissedBannerIds }
}

/** Leaves out what has been answered. Without an id a notice can't be. */
export function applyAnnouncementVisibility(
  { dialog, banner }: CurrentAnnouncements,
  { readDialogIds, dismissedBannerIds }: AnnouncementState,
): CurrentAnnouncements {
  return {
    dialog: dialog?.id && readDialogIds.has(dialog.id) ? null : dialog,
    banner: banner?.id && dismissedBannerIds.has(banner.id) ? null : banner,
  }
}

export const markAnnouncementRead = (id?: string) => record(readDialogsKey, id)
export const markBannerDismissed = (id?: string) => record(dismissedBannersKey, id)

/** What can't be read counts as unanswered: the notice shows once more. */
async function readIds(key: string): Promise<Set<string>> {
  const stored = await keyValue.get(key).catch(() => null)
  return new Set(parseStoredList(stored).filter((id) => typeof id === 'string'))
}

const inTurn = createQueue()

async function record(key: string, id?: string) {
  if (!id) return
  await inTurn(async () => {
    const ids = await readIds(key)
    ids.delete(id)
    ids.add(id)
    // Unwritten, the notice shows once more.
    await keyValue.set(key, JSON.stringify([...ids].slice(-mostRemembered))).catch(() => {})
  })
}
