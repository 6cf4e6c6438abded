import { DEFAULT_VISIT_REMINDER_SETTINGS } from '@/medications/reminders/visit-reminder-settings'
import { getMeTabOverview, type MeTabOverview, peekMeTabOverview } from '@/shell/me-overview'
import { useLoadOnFocus } from '@/ui/use-load-on-focus'

const NOTHING_YET: MeTabOverview = {
  medications: [],
  recordedDays: null,
  visitSettings: DEFAULT_VISIT_REMINDER_SETTINGS,
}

const readAnew = () => getMeTabOverview({ force: true })

/** What can't be read leaves on the screen what it showed before. */
export function useMeOverview() {
  const { data, hasFailed, reload } = useLoadOnFocus(readAnew)
  return { overview: data ?? peekMeTabOverview() ?? NOTHING_YET, hasFailed, reload }
}
