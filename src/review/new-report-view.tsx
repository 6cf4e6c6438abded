import type { ReportDraft } from '@/review/draft/report-loading'
import { countUnconfirmed } from '@/review/draft/reviewed-lines'
import { QuietButton } from '@/review/quiet-button'
import { ReadingStatus } from '@/review/reading-status'
import { ReportNotice } from '@/review/report-notice'
import { ReportPage } from '@/review/report-page'
import type { ReportViewProps } from '@/review/report-view-props'
import { PrefilledCard } from '@/review/table/prefilled-card'
import { ReportCard } from '@/review/table/report-card'
import { ItemRow } from '@/review/table/review-rows'
import { TableTopBar } from '@/review/table/table-top-bar'
import { t } from '@/ui/locale'
import { PrimaryButton } from '@/ui/primary-button'
import { reportReviewBody, reportReviewTitle, reportSaveCta } from '@/ui/report-copy'

/** A report that the service has read, to be checked against its photo and saved. */
export function NewReportView({ draft, ...view }: ReportViewProps & { draft: ReportDraft }) {
  const { review, state, trends, editors } = view
  const { material, extraction, isBusy } = state
  const { report, items } = draft.value
  // The photo may show anything until it was read.
  const mayHaveLines =
    items.length > 0 ||
    material !== null ||
    report.status === 'needs_review' ||
    extraction?.status === 'success'
  return (
    <ReportPage
      {...view}
      title={t('reportDetail.reviewTitle')}
      itemCount={items.length}
      head={<PrefilledCard report={report} onEdit={review.openHeader} />}
      action={
        material &&
        mayHaveLines && (
          <PrimaryButton
            label={reportSaveCta()}
            loading={isBusy}
            loadingLabel={t('reportDetail.savingLocally')}
            disabled={isBusy}
            onPress={() => void review.save()}
          />
        )
      }
    >
      <ReadingStatus review={review} state={state} hasLines={items.length > 0} />
      {items.length > 0 && (
        <>
          <ReportNotice title={reportReviewTitle()} body={reportReviewBody()} />
          <ReportCard>
            <TableTopBar
              total={items.length}
              unconfirmed={countUnconfirmed(items)}
              showTrendExplanation
            />
            {items.map((item, index) => (
              <ItemRow
                key={item.id}
                item={item}
                index={index}
                last={index === items.length - 1}
                trend={trends.destinations.get(item.id)}
                trendChanged={trends.movedIds.has(item.id)}
                disabled={isBusy}
                onEdit={editors.openLine}
                onKeepRaw={isBusy ? undefined : review.keepAsPrinted}
              />
            ))}
          </ReportCard>
        </>
      )}
      {mayHaveLines && (
        <QuietButton
          label={t('reportDetail.addManual')}
          disabled={isBusy}
          onPress={() => editors.openLine('new')}
        />
      )}
    </ReportPage>
  )
}
