import { aiConsent } from '@/ui/texts/ai-consent'
import { appError } from '@/ui/texts/app-error'
import { appUpdate } from '@/ui/texts/app-update'
import { auth } from '@/ui/texts/auth'
import { bodySignals } from '@/ui/texts/body-signals'
import { cloudBackup } from '@/ui/texts/cloud-backup'
import { common } from '@/ui/texts/common'
import { dailyEditor } from '@/ui/texts/daily-editor'
import { dialogs } from '@/ui/texts/dialogs'
import { disclaimer } from '@/ui/texts/disclaimer'
import { emailBind } from '@/ui/texts/email-bind'
import { me } from '@/ui/texts/me'
import { medications } from '@/ui/texts/medications'
import { metricHome } from '@/ui/texts/metric-home'
import { metrics } from '@/ui/texts/metrics'
import { onboarding } from '@/ui/texts/onboarding'
import { permissions } from '@/ui/texts/permissions'
import { photoTags } from '@/ui/texts/photo-tags'
import { photoViewer } from '@/ui/texts/photo-viewer'
import { privacyMode } from '@/ui/texts/privacy-mode'
import { report } from '@/ui/texts/report'
import { reportCategory } from '@/ui/texts/report-category'
import { reportDetail } from '@/ui/texts/report-detail'
import { shell } from '@/ui/texts/shell'
import { specimen } from '@/ui/texts/specimen'
import { tabs } from '@/ui/texts/tabs'
import { timeline } from '@/ui/texts/timeline'
import { today } from '@/ui/texts/today'
import { upload } from '@/ui/texts/upload'
import { uploadPreview } from '@/ui/texts/upload-preview'
import { uploadScreen } from '@/ui/texts/upload-screen'
import { uploading } from '@/ui/texts/uploading'
import { userMetrics } from '@/ui/texts/user-metrics'
import { visit } from '@/ui/texts/visit'
import { visitReminder } from '@/ui/texts/visit-reminder'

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
  specimen,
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
