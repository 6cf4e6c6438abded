import { useRef, useState } from 'react'

/** Suggestions for a name while its field is in use. */
export function useNameSuggestions() {
  const [visible, setVisible] = useState(false)
  const isPressed = useRef(false)
  return {
    visible,
    show(isWanted = true) {
      isPressed.current = false
      setVisible(isWanted)
    },
    hide: () => setVisible(false),
    /** For the field: in a browser, a press on a suggestion takes the focus from it before it counts. */
    onBlur() {
      if (!isPressed.current) setVisible(false)
    },
    /** For the suggestions. */
    onTouch() {
      isPressed.current = true
    },
  }
}
