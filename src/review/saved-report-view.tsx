import { StyleSheet, View } from 'react-native'
import type { SavedReport } from '@/review/draft/report-loading'
import { ReportNotice } from '@/review/report-notice'
import { ReportPage } from '@/review/report-page'
import type { ReportViewProps } from '@/review/report-view-props'
import { ReportCard } from '@/review/table/report-card'
import { LocalObservationReviewRow, SnapshotItemDisplayRow } from '@/review/table/review-rows'
import { SavedReportInfoCard } from '@/review/table/saved-report-info-card'
import { TableTopBar } from '@/review/table/table-top-bar'
import { DeleteIconButton } from '@/ui/delete-icon'
import { t } from '@/ui/locale'
import { PrimaryButton } from '@/ui/primary-button'
import { reportReviewTitle } from '@/ui/report-copy'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface SavedReportViewProps extends ReportViewProps {
  saved: SavedReport
  isDirty: boolean
}

/** A report of the record. A tap on a line corrects it; the record follows with the save. */
export function SavedReportView({ saved, isDirty, ...view }: SavedReportViewProps) {
  const { review, state } = view
  const { draft, isBusy } = state
  const { report } = saved
  const lines = draft?.value.items ?? saved.lines
  return (
    <ReportPage
      {...view}
      title={t('reportDetail.savedReport')}
      itemCount={lines.length}
      head={
        <>
          <SavedReportInfoCard
            {...report}
            reportDate={report.reportDate || report.createdAt.slice(0, 10)}
            disabled={isBusy}
            onPress={review.openHeader}
          />
          {report.status === 'needs_attention' && (
            <ReportNotice
              title={t('report.needsAttention')}
              body={t('reportDetail.needsAttentionBody')}
              tone="alert"
            />
          )}
        </>
      }
      action={isDirty && <SaveBar review={review} isBusy={isBusy} />}
    >
      <ReportCard>
        <TableTopBar total={lines.length} unconfirmed={0} showTrendExplanation />
        {saved.baseline ? (
          <SavedLines {...view} lines={lines} />
        ) : (
          <SavedResults {...view} observations={saved.observations} />
        )}
      </ReportCard>
      {/* Below the lines, which would jump under the finger if it came in above them. */}
      {!saved.baseline ? (
        <ReportNotice
          title={t('reportDetail.legacyLocalEditTitle')}
          body={t('reportDetail.legacyLocalEditHint')}
        />
      ) : (
        isDirty && (
          <ReportNotice title={reportReviewTitle()} body={t('reportDetail.localReviewHint')} />
        )
      )}
    </ReportPage>
  )
}

function SavedLines({
  lines,
  review,
  state: { isBusy },
  trends,
  editors,
}: ReportViewProps & Pick<SavedReport, 'lines'>) {
  return lines.map((item, index) => (
    <SnapshotItemDisplayRow
      key={item.id}
      item={item}
      index={index}
      last={index === lines.length - 1}
      trendDisplayName={trends.nameTrendOf(item)}
      trendStatus={trends.status}
      trendChanged={trends.movedIds.has(item.id)}
      onEdit={isBusy ? undefined : editors.openLine}
      onKeepRaw={isBusy ? undefined : review.keepAsPrinted}
      onRetryTrend={trends.retry}
    />
  ))
}

function SavedResults({
  observations,
  trends,
  editors,
}: ReportViewProps & Pick<SavedReport, 'observations'>) {
  return observations.map((observation, index) => (
    <LocalObservationReviewRow
      key={observation.id}
      observation={observation}
      index={index}
      last={index === observations.length - 1}
      trendDisplayName={trends.findAssignmentOf(observation)?.displayName}
      trendStatus={trends.status}
      trendChanged={trends.movedIds.has(observation.id)}
      onEdit={editors.openObservation}
      onRetryTrend={trends.retry}
    />
  ))
}

function SaveBar({ review, isBusy }: Pick<ReportViewProps, 'review'> & { isBusy: boolean }) {
  return (
    <View style={styles.bar}>
      <DeleteIconButton
        accessibilityLabel={t('reportDetail.discardChanges')}
        onPress={() => void review.discard()}
      />
      <View style={styles.words}>
        <Text style={styles.title}>{t('reportDetail.changesPending')}</Text>
        <Text style={styles.hint}>{t('reportDetail.rebuildTrendHint')}</Text>
      </View>
      <PrimaryButton
        label={t('reportDetail.saveChanges')}
        loading={isBusy}
        disabled={isBusy}
        onPress={() => void review.save()}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: L.space.md },
  words: { flex: 1, gap: 2 },
  title: { ...T.bodyMed, color: C.ink },
  hint: { ...T.caption, color: C.inkSoft },
})
