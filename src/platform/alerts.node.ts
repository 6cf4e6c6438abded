import { alerts } from '@/platform/alerts.ts'
import type { ShownAlert } from '@/platform/alerts.types'

export { alerts }

/** Waits for the next alert, presses the button with this text or index (-1 dismisses) and gives the alert. */
export function answerAlert(button: string | number): Promise<ShownAlert> {
  return new Promise((resolve, reject) => {
    function answerCurrent() {
      const alert = alerts.current()
      if (!alert) return
      stop()
      const index =
        typeof button === 'number' ? button : alert.buttons.findIndex(({ text }) => text === button)
      if (typeof button === 'string' && index < 0) {
        return reject(new Error(`The alert "${alert.title}" has no button "${button}"`))
      }
      alerts.answer(alert, index)
      resolve(alert)
    }
    const stop = alerts.subscribe(answerCurrent)
    answerCurrent()
  })
}
