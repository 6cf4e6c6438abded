import { authApi } from '@/account/auth-api'
import { readLocalSession, rememberLocalSession } from '@/account/local-session'
import { tokenStorage } from '@/account/token-storage'
import { firstReceipt } from '@/backup-sync/records/first-receipt'
import { removeSharedReport } from '@/export/shared-report'
import { deriveNormalizedReferenceRange } from '@/indicators/reference-ranges'
import { appWindow } from '@/platform/app-window'
import { removeLoosePictures } from '@/platform/loose-pictures'
import { correctMisreadRanges } from '@/reports/older-versions/misread-ranges'
import { resumePendingLocalAccountDataCleanup } from '@/shell/account-cleanup'
import { hasAcceptedDisclaimer } from '@/shell/disclaimer-acceptance'
import { readLegacyLocalSession } from '@/shell/legacy-local-session'
import { onboardingSeen, timelineRecordsIntroSeen } from '@/shell/seen-introductions'
import { createStartup } from '@/shell/startup'
import { clearCurrentUser, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { provideRecordArrival } from '@/store/record-arrival'
import { DISPLAY_GROUP_SCHEMA } from '@/user-metrics/display-group-store'
import { migrateLegacyPhysicalUserMetricGroups } from '@/user-metrics/older-versions/legacy-metric-merge-migration'

provideOpeningSteps({
  displayGroupSchema: DISPLAY_GROUP_SCHEMA,
  deriveNormalizedReferenceRange,
  correctMisreadRanges,
  migrateLegacyPhysicalUserMetricGroups,
  async prepareLegacyAccount(...opening) {
    // A browser that can't load this code has nothing to recover, and the record must open.
    const recovery = await import('@/recovery/account-recovery').catch(() => null)
    await recovery?.prepareLegacyAccount(...opening)
  },
})

/** Reaches into the rooms of the tabs, whose code the first screen does without. */
const tabWarmups = () => import('@/shell/tab-warmups')

provideRecordArrival(async (userId) =>
  (await import('@/backup-sync/record-arrival')).hasRecordArrived(userId),
)

/** The one start of this app, with every room that takes part in it. */
export const startup = createStartup({
  takeWindow: appWindow.take,
  cleanUp: () =>
    Promise.all([
      removeLoosePictures(),
      removeSharedReport(),
      resumePendingLocalAccountDataCleanup(),
    ]),
  readAccessToken: tokenStorage.get,
  readLocalSession: async (accessToken) =>
    (await readLocalSession(accessToken)) ?? readLegacyLocalSession(accessToken),
  rememberLocalSession,
  fetchUser: async (timeoutMs) => (await authApi.me(timeoutMs)).data,
  selectAccount: setCurrentUser,
  leaveAccount() {
    clearCurrentUser()
    void removeSharedReport().catch(() => {
      // The next start removes it.
    })
    void tabWarmups()
      .then(({ clearPrimaryTabWarmups }) => clearPrimaryTabWarmups())
      .catch(() => {
        // Without its code nothing was ever loaded.
      })
  },
  isRecordCutOff: firstReceipt.isUnderWay,
  hasAcceptedDisclaimer,
  startPostBackupWork(user) {
    // The first screen doesn't wait for its code either. Where that can't be had, the next sign-in tries again.
    void import('@/shell/post-sign-in-work')
      .then((work) => work.startAuthenticatedPostBackupWork(user))
      .catch(() => {})
  },

  runStartupBackup: async (userId) =>
    (await import('@/backup-sync/startup-coordination')).coordinateStartupCloudBackup(userId),
  retryBackup: async (userId) =>
    (await import('@/backup-sync/startup-coordination')).retryStartupCloudBackup(userId),

  hasSeenOnboarding: onboardingSeen.has,
  markOnboardingSeen: onboardingSeen.set,
  hasSeenTimelineRecordsIntro: timelineRecordsIntroSeen.has,
  markTimelineRecordsIntroSeen: timelineRecordsIntroSeen.set,
  preloadTabs: async () => (await tabWarmups()).preloadTabs(),

  hasMandatoryRepair: async () =>
    (await import('@/lab-repair/repair-coordinator')).hasMandatoryInitialLabHistoryRepair(),
})
