import { H } from '@/ui/haptics'

export function triggerTabNavigationHaptic() {
  H.selection()
}

export function triggerTodayChoiceHaptic() {
  H.toggle(true, false)
}

export function triggerTodayToggleHaptic(on: boolean) {
  H.toggle(on)
}

export function triggerTodayEditorHaptic() {
  H.tap()
}
