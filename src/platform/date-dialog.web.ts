import type { DateDialog } from '@/platform/date-dialog.types'

/** The browser opens its calendar at a date field only, so an unseen one lies over the pressed button. */
function placeField(shown: string, latest: string) {
  const {
    left = 0,
    top = 0,
    width = 0,
    height = 0,
  } = document.activeElement?.getBoundingClientRect() ?? {}
  const field = document.createElement('input')
  Object.assign(field, { type: 'date', min: '1900-01-01', max: latest, value: shown, tabIndex: -1 })
  Object.assign(field.style, {
    position: 'fixed',
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
    opacity: '0',
    pointerEvents: 'none',
  })
  document.body.append(field)
  return field
}

export const dateDialog: DateDialog = {
  pickDay: (shown, latest) =>
    new Promise((resolve) => {
      const field = placeField(shown, latest)
      const listening = new AbortController()
      const { signal } = listening
      const settle = (day: string | null) => {
        listening.abort()
        field.remove()
        resolve(day)
      }
      field.addEventListener('change', () => settle(field.value || null), { signal })
      // No event tells that the calendar was closed, but what closed it reaches the page: a press beside it, or
      // the end of one on Escape, which would close the sheet below it as well.
      document.addEventListener('pointerdown', () => settle(null), { signal, capture: true })
      const closeByKey = (event: KeyboardEvent) => {
        if (event.key !== 'Escape') return
        event.stopPropagation()
        settle(null)
      }
      document.addEventListener('keyup', closeByKey, { signal, capture: true })
      field.showPicker()
    }),
}
