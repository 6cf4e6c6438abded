import type { Alerts, ShownAlert } from '@/platform/alerts.types'

const waiting: { alert: ShownAlert; settle: (index: number) => void }[] = []
const listeners = new Set<() => void>()

function notify() {
  for (const listener of listeners) listener()
}

export const alerts: Alerts = {
  show(title, message = '', buttons = []) {
    return new Promise((settle) => {
      waiting.push({ alert: { title, message, buttons }, settle })
      if (waiting.length === 1) notify()
    })
  },
  current: () => waiting[0]?.alert ?? null,
  subscribe(listener) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  answer(alert, index) {
    const turn = waiting[0]
    if (turn?.alert !== alert) return
    waiting.shift()
    turn.settle(index)
    notify()
    alert.buttons[index]?.onPress?.()
  },
}
