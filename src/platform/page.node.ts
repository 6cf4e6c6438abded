import type { Page } from '@/platform/page.types'

export const page: Page = {
  prepare() {},
  setLanguage() {},
  beginAgain: (drawAgain) => void drawAgain(),
  loadAnew() {},
}
