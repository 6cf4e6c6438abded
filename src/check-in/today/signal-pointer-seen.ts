import { keyValue } from '@/platform/key-value'

/** Whoever has learned it on one account needs no telling on another. */
export const BODY_SIGNAL_POINTER_SEEN_KEY = 'bodySignalPointerSeen'

export async function hasSeenBodySignalPointer() {
  try {
    return (await keyValue.get(BODY_SIGNAL_POINTER_SEEN_KEY)) === 'true'
  } catch {
    // Better never shown than again and again.
    return true
  }
}

export async function markBodySignalPointerSeen() {
  // Then it is shown once more.
  await keyValue.set(BODY_SIGNAL_POINTER_SEEN_KEY, 'true').catch(() => {})
}

export function shouldShowBodySignalPointer(hasSeen: boolean, customSignalCount: number) {
  return !hasSeen && customSignalCount === 0
}
