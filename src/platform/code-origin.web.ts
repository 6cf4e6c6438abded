import type { CodeOrigin } from '@/platform/code-origin.types'

export const codeOrigin: CodeOrigin = { page: window.location.origin, developmentHost: null }
