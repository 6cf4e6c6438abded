import { requireBrowser } from '../scripts/browser.ts'
import { build, buildWorkshop } from '../scripts/build.ts'

export async function setup() {
  // Before the journeys start side by side: only one of them could install it.
  requireBrowser()
  await Promise.all([build({ platform: 'web', folder: '.data/web' }), buildWorkshop()])
}
