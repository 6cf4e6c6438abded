/**
 * For the ground around a dialog: it hears presses, but neither the focus nor a screen reader stops
 * there, as they would at a button.
 */
export function outsidePress(onPress: () => void) {
  return {
    'aria-hidden': true,
    onStartShouldSetResponder: () => true,
    onResponderRelease: onPress,
  }
}
