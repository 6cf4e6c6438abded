import { apiClient } from '@/account/api-client'
import { appInfo } from '@/platform/app-info'
import { isRecord } from '@/store/stored-json'
import { getAppLanguage } from '@/ui/locale'

/** A notice from the makers, as the service sends it. Each field may be missing. */
export type Announcement = Partial<Record<(typeof fields)[number], string>>

export interface CurrentAnnouncements {
  dialog: Announcement | null
  banner: Announcement | null
}

const fields = [
  'id',
  /** "important" for an emphasised one. */
  'variant',
  'icon',
  'title',
  'body',
  'primaryLabel',
  'secondaryLabel',
  /** "link" opens `linkUrl`; anything else closes the dialog. */
  'secondaryAction',
  'linkUrl',
  /** "sage" for a green banner. */
  'tone',
] as const

export async function getCurrentAnnouncements(): Promise<CurrentAnnouncements> {
  const { data } = await apiClient.get('/announcements/current', {
    params: {
      language: getAppLanguage(),
      platform: 'android',
      appVersion: appInfo.versionName || undefined,
    },
  })
  const { dialog, banner } = readFields(data)
  return { dialog: readAnnouncement(dialog), banner: readAnnouncement(banner) }
}

/** What isn't text would break the screen that shows it, at every opening. */
function readAnnouncement(value: unknown): Announcement | null {
  if (!isRecord(value)) return null
  const given = readFields(value)
  return Object.fromEntries(
    fields.flatMap((field) => (typeof given[field] === 'string' ? [[field, given[field]]] : [])),
  )
}

const readFields = (value: unknown) =>
  (isRecord(value) ? value : {}) as Partial<Record<string, unknown>>
