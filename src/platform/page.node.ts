import type { Page } from '@/platform/page.types'

export const page: Page = { prepare() {}, setLanguage() {} }
