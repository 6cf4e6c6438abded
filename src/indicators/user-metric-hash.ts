/** Ends the ids of rows that every phone must name alike: FNV-1a over the text's 16-bit units. */
export function stableUserMetricHash(text: string) {
  let hash = 2166136261
  for (let index = 0; index < text.length; index++) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 16777619)
  }
  return (hash >>> 0).toString(36)
}
