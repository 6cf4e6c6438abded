// A keyboard at a phone presses whatever has the focus.
export {}
