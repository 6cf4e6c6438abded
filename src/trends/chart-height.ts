/** How high to draw a chart that has this height on a phone: at the width of a tablet its line would lie flat. */
export function chartHeight(width: number, onPhone: number) {
  return Math.round(onPhone * Math.min(1.6, Math.max(1, width / 440)))
}
