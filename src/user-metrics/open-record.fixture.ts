import { newId } from '@/store/ids-and-times'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { DISPLAY_GROUP_SCHEMA } from '@/user-metrics/display-group-store'

/** Signs in an account that is new, and opens its empty record. */
export async function openNewRecord() {
  provideOpeningSteps({ ...simpleOpeningSteps, displayGroupSchema: DISPLAY_GROUP_SCHEMA })
  clearCurrentUser()
  setCurrentUser(`ana-${newId()}`)
  return getDb()
}
