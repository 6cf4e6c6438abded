import { buildExportArtifacts, buildPrintDialogHtml } from '@/export/document/report-document'
import type { ExportPayload } from '@/export/export-payload'
import { keepSharedReport, removeSharedReport } from '@/export/shared-report'
import { printer } from '@/platform/printer'
import { shareSheet } from '@/platform/share-sheet'
import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { createQueue } from '@/store/write-queue'
import { H } from '@/ui/haptics'

/** Whoever leaves the screen and begins anew must not lose the file that the first share sheet still offers. */
const runInTurn = createQueue()

/** Hands the report to another app or, in a browser, to the print dialog. */
export const shareExport = (payload: ExportPayload, session: AccountSession) =>
  runInTurn(() => share(payload, session))

async function share(payload: ExportPayload, session: AccountSession) {
  assertAccountSession(session)
  const name = `Orivane_复诊整理_${payload.generatedAt}`
  if (!printer.makesFiles) return printer.print(buildPrintDialogHtml(payload), name)

  // Its code is large, and many people never make a report.
  const { printReport } = await import('@/export/pdf/report-pdf')
  const assertWanted = () => assertAccountSession(session)
  const pdf = await printReport(buildExportArtifacts(payload), assertWanted)
  assertWanted()
  try {
    const uri = await keepSharedReport(`${name}.pdf`, pdf)
    assertAccountSession(session)
    H.success()
    await shareSheet.sharePdf(uri, '患者医疗报告')
  } catch (error) {
    await removeSharedReport().catch(() => {
      // The next start removes it.
    })
    throw error
  }
}
