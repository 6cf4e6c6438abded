/** How wide a text is in a type of 1, roughly: drawings can't measure theirs, and cut off what has no room. */
export function estimateTextWidth(text: string) {
  const widths = [...text].map((sign) => (sign > '⺀' ? 1 : /[./· ]/.test(sign) ? 0.36 : 0.6))
  return widths.reduce((sum, width) => sum + width, 0)
}

/** The size in which the text is no wider than that. */
export function fitFontSize(text: string, width: number, largest: number) {
  return Math.min(largest, width / estimateTextWidth(text))
}
