import { clipboard } from '@/platform/clipboard'
import { dateDialog } from '@/platform/date-dialog'
import { files } from '@/platform/files'
import { fileCases } from '@/platform/files.cases'
import { httpCases } from '@/platform/http.cases'
import { imagePicker } from '@/platform/image-picker'
import { keyValue } from '@/platform/key-value'
import { pictures } from '@/platform/pictures'
import { pressGuard } from '@/platform/press-guard'
import { secureStore } from '@/platform/secure-store'
import { outcome, type TestCase } from '@/platform/test-case'
import { Text } from '@/ui/text'

async function run(cases: readonly TestCase[]) {
  const results: [string, unknown][] = []
  for (const line of cases) results.push([line.name, await outcome(line)])
  return { results, expected: cases.map(({ name, gives }) => [name, gives]) }
}

/** What the browser's check of these services calls. */
const checks = {
  runFileCases: () => run(fileCases),
  runHttpCases: (peer: string, silent: string) => run(httpCases(peer, silent)),
  clipboard,
  dateDialog,
  files,
  imagePicker,
  keyValue,
  pictures,
  pressGuard,
  secureStore,
}
export type PlatformChecks = typeof checks

export default function Platform() {
  Object.assign(globalThis, { checks })
  return <Text>The phone’s services, as “checks” in the console</Text>
}
