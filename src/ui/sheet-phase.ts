/** "dismissed" is a sheet that has gone, but whose owner has yet to be told. */
export type SheetPhase = 'gone' | 'shown' | 'closing' | 'dismissed'
export type SheetEvent = 'show' | 'hide' | 'closed' | 'told'

const steps: Record<SheetPhase, Partial<Record<SheetEvent, SheetPhase>>> = {
  gone: { show: 'shown' },
  shown: { hide: 'closing' },
  closing: { show: 'shown', closed: 'dismissed' },
  // Shown again at once, it opens only after the owner has heard of the dismissal.
  dismissed: { told: 'gone' },
}

export function nextSheetPhase(phase: SheetPhase, event: SheetEvent): SheetPhase {
  return steps[phase][event] ?? phase
}
