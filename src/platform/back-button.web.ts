import type { BackButton } from '@/platform/back-button.types'

/** In the browser, going back always leaves the page. */
export const backButton: BackButton = {
  subscribe: () => () => {},
  tell: () => {},
  leaveApp: () => {},
}
