/** Where the service keeps one thing of a kind. */
export function servicePathOf(collection: string, id: string): string {
  // Nothing, one dot or two lead to another place, however they are encoded.
  if (/^\.{0,2}$/.test(id)) throw new Error('SERVICE_ID_REFUSED')
  return `/${collection}/${encodeURIComponent(id)}`
}
