import type { AppWindow } from '@/platform/app-window.types'

const nextChangeOfVisibility = () =>
  new Promise((resolve) => {
    document.addEventListener('visibilitychange', resolve, { once: true })
  })

/** False when the person has turned to another window before this one got the app. */
function takeWhileVisible() {
  const turningAway = new AbortController()
  void nextChangeOfVisibility().then(() => turningAway.abort())
  const { signal } = turningAway
  return new Promise<boolean>((resolve, reject) => {
    const keep = () => {
      resolve(true)
      return new Promise(() => {})
    }
    navigator.locks.request('orivane', { signal }, keep).catch((error) => {
      if (signal.aborted) resolve(false)
      else reject(error)
    })
  })
}

/** A forgotten window in the background must not get the app when the one in use is loaded anew. */
async function take() {
  do {
    if (document.visibilityState === 'hidden') await nextChangeOfVisibility()
  } while (!(await takeWhileVisible()))
}

let taking: Promise<void> | null = null

export const appWindow: AppWindow = {
  take: () => (taking ??= take()),
  holdWhile(isUnsaved) {
    const ask = (event: BeforeUnloadEvent) => {
      if (isUnsaved()) event.preventDefault()
    }
    window.addEventListener('beforeunload', ask)
    return () => window.removeEventListener('beforeunload', ask)
  },
}
