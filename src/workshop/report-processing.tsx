/*
 * Puts the processing view into the state named by the query and answers its three actions with an
 * alert of one word.
 */
import { useLocalSearchParams } from 'expo-router'
import type { ReportProcessingStage } from '@/capture/report-processing'
import { ReportProcessingView } from '@/capture/report-processing-view'
import { alerts } from '@/platform/alerts'
import { AlertHost } from '@/ui/alert-host'

/** The view of a photo that is being read: "?stage=matching", "?stage=queued&ahead=3", "?error=…". */
export default function ReportProcessing() {
  // Query values arrive as strings and the type is not checked at run time. `ahead` therefore goes
  // through `Number`: "3" gives 3, and a missing value gives 0.
  const { stage, ahead, error } = useLocalSearchParams<{
    stage?: ReportProcessingStage
    ahead?: string
    error?: string
  }>()
  const say = (word: string) => () => void alerts.show(word)
  return (
    <>
      <ReportProcessingView
        stage={stage ?? 'recognizing'}
        queueDepth={Number(ahead ?? 0)}
        errorMessage={error}
        onPrimaryAction={say('Again')}
        onSecondaryAction={say('Cancel')}
        onBack={say('Back')}
      />
      <AlertHost />
    </>
  )
}
