import type { Page } from '@/platform/page.types'

/** The phone's build carries the font files (see app.config.ts), so the system has them at start. */
export const page: Page = {
  prepare() {},
  setLanguage() {},
  beginAgain: (drawAgain) => void drawAgain(),
  loadAnew() {},
}
