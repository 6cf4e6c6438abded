import { requireBrowser } from '../scripts/browser.ts'
import { buildPages } from '../scripts/build.ts'

export async function setup() {
  // Before the journeys start side by side: only one of them could install it.
  requireBrowser()
  if (!process.env.PAGES_ARE_BUILT) await buildPages()
}
