import type { Page } from '@/platform/page.types'

export const page: Page = {
  prepare() {},
  setLanguage() {},
  retry: (drawAgain) => void drawAgain(),
  loadAnew() {},
}
