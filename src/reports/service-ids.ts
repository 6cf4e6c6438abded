/** An id that the service gave, as one part of an address. */
export function idInAddress(id: string): string {
  return encodeURIComponent(refuseDots(id))
}

/**
 * The same as a part of a file's name. Plain ids stay as they are, for they name files that exist already.
 * Others are written without "%", which whoever reads the file's URI might decode once too often.
 */
export function idInFileName(id: string): string {
  const encode = (unit: string) => `=${unit.charCodeAt(0).toString(16).padStart(4, '0')}`
  return refuseDots(id).replace(/[^\w.:-]/g, encode)
}

/** Nothing, one dot or two lead to another place, however they are encoded. */
function refuseDots(id: string): string {
  if (/^\.{0,2}$/.test(id)) throw new Error('SERVICE_ID_REFUSED')
  return id
}
