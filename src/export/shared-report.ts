import { files } from '@/platform/files'
import { printer } from '@/platform/printer'

/** Other apps may read a report long after the share sheet has closed. */
const FOLDER = `${files.cacheDirectory}report/`

/** For the next report, the next start, and when the account is left. */
export async function removeSharedReport() {
  await Promise.all([files.remove(FOLDER), printer.removeTraces()])
}

/** Keeps one report under a name that the person's other apps see; the one before goes. */
export async function keepSharedReport(name: string, pdf: Uint8Array) {
  await removeSharedReport()
  const uri = FOLDER + encodeURIComponent(name)
  await files.writeBytes(uri, pdf)
  return uri
}
