import type { Fonts } from '@/platform/fonts.types'

/** The phone's build carries the font files (see app.config.ts), so the system has them at start. */
export const fonts: Fonts = { load: () => Promise.resolve() }
