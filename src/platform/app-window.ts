import type { AppWindow } from '@/platform/app-window.types'

export const appWindow: AppWindow = { take: async () => {}, holdWhile: () => () => {} }
