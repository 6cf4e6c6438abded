import { uploadPreview } from '@/ui/texts/upload-preview'
import { dailyEditor } from '@/ui/texts/daily-editor'
import { common } from '@/ui/texts/common'
import { appError } from '@/ui/texts/app-error'
import { tabs } from '@/ui/texts/tabs'
import { onboarding } from '@/ui/texts/onboarding'
import { auth } from '@/ui/texts/auth'
import { report } from '@/ui/texts/report'
import { reportCategory } from '@/ui/texts/report-category'
import { upload } from '@/ui/texts/upload'
import { metrics } from '@/ui/texts/metrics'
import { userMetrics } from '@/ui/texts/user-metrics'
import { me } from '@/ui/texts/me'
import { appUpdate } from '@/ui/texts/app-update'
import { emailBind } from '@/ui/texts/email-bind'
import { today } from '@/ui/texts/today'
import { timeline } from '@/ui/texts/timeline'
import { metricHome } from '@/ui/texts/metric-home'
import { uploadScreen } from '@/ui/texts/upload-screen'
import { uploading } from '@/ui/texts/uploading'
import { aiConsent } from '@/ui/texts/ai-consent'
import { cloudBackup } from '@/ui/texts/cloud-backup'
import { visit } from '@/ui/texts/visit'
import { privacyMode } from '@/ui/texts/privacy-mode'
import { photoTags } from '@/ui/texts/photo-tags'
import { dialogs } from '@/ui/texts/dialogs'
import { permissions } from '@/ui/texts/permissions'
import { reportDetail } from '@/ui/texts/report-detail'
import { medications } from '@/ui/texts/medications'
import { visitReminder } from '@/ui/texts/visit-reminder'
import { bodySignals } from '@/ui/texts/body-signals'
import { photoViewer } from '@/ui/texts/photo-viewer'
import { disclaimer } from '@/ui/texts/disclaimer'
import { shell } from '@/ui/texts/shell'

/**
 * Every text of the app, as a pair: Simplified Chinese, English. Blanks at the ends of a text count,
 * since some stand right after one another. Before removing a key that nobody seems to use, look for
 * its beginning: some keys are put together from data, such as "uploadPreview.sync_" and a state.
 */
export const sections = {
  uploadPreview,
  dailyEditor,
  common,
  appError,
  tabs,
  onboarding,
  auth,
  report,
  reportCategory,
  upload,
  metrics,
  userMetrics,
  me,
  appUpdate,
  emailBind,
  today,
  timeline,
  metricHome,
  uploadScreen,
  uploading,
  aiConsent,
  cloudBackup,
  visit,
  privacyMode,
  photoTags,
  dialogs,
  permissions,
  reportDetail,
  medications,
  visitReminder,
  bodySignals,
  photoViewer,
  disclaimer,
  shell,
} satisfies Record<string, Record<string, readonly [string, string]>>
