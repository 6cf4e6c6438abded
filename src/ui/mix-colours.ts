/** Red, green and blue, 0 to 255. */
export const readColour = (colour: string) =>
  [1, 3, 5].map((start) => parseInt(colour.slice(start, start + 2), 16))

export function writeColour(channels: readonly number[]) {
  const digits = channels.map((channel) => Math.round(channel).toString(16).padStart(2, '0'))
  return `#${digits.join('')}`
}

/** The colour that lies the share of the way from the first to the second. */
export function mix(from: string, to: string, share: number) {
  const target = readColour(to)
  return writeColour(
    readColour(from).map((channel, index) => channel + (target[index]! - channel) * share),
  )
}
