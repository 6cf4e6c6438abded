/**
 * SQLite's own words for a file that is none of its own, or that has broken pages: the same on a phone, in a browser
 * and on Node. A full disk, a lock, a lack of memory or a disk that can't be read just now have other words.
 */
const DAMAGE = /database disk image is malformed|file is not a database|malformed database schema/

export const isDamage = (error: unknown) => DAMAGE.test(String(error))

/** For settings of a new connection: as on a phone, a damaged file opens, and the first statement on it tells. */
export function passOverDamage(error: unknown) {
  if (!isDamage(error)) throw error
}

/** The kinds of pages that hold rows, and the way to them. */
const [ROWS, BRANCHES] = [13, 5]

/**
 * Changes the bytes of a database so that its schema no longer leads to pages of its own that are broken: SQLite stops
 * reading it at the first one, and knows none of the tables behind.
 */
export function leaveOutBrokenSchema(file: Uint8Array) {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength)
  // Its log is in the bytes already, and memory has none.
  file.fill(1, 18, 20)
  // The schema begins on the first page, behind the file's own 100 bytes, and has grown beyond that.
  if (view.getUint8(100) !== BRANCHES) return
  const pageSize = view.getUint16(16) === 1 ? 65_536 : view.getUint16(16)
  const isWhole = (at: number) => {
    const page = (view.getUint32(at) - 1) * pageSize
    return page >= 0 && page < file.length && view.getUint8(page) === ROWS
  }
  const branches = Array.from({ length: view.getUint16(103) }, (_, index) =>
    view.getUint16(112 + 2 * index),
  ).filter(isWhole)
  // The last page of all has a place of its own.
  const last = isWhole(108) ? null : branches.pop()
  if (last) view.setUint32(108, view.getUint32(last))
  for (const [index, branch] of branches.entries()) view.setUint16(112 + 2 * index, branch)
  view.setUint16(103, branches.length)
}
