/** Names, in the order that a Chinese reader expects, whatever the language of the device. */
export const compareNames = new Intl.Collator('zh-CN').compare

/** Ids, in one order on every device: what is chosen by it is stored, and meets other devices' choices. */
export const compareIds = new Intl.Collator('en').compare

/** Stored times, whose characters put them in order. */
export function compareTexts(a: string, b: string) {
  return a < b ? -1 : Number(a > b)
}
