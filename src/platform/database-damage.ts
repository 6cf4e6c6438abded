/**
 * SQLite's own words for a file that is none of its own, or that has broken pages: the same on a phone, in a browser
 * and on Node. A full disk, a lock, a lack of memory or a disk that can't be read just now have other words.
 */
const DAMAGE = /database disk image is malformed|file is not a database|malformed database schema/

export const isDamage = (error: unknown) => DAMAGE.test(String(error))
