/**
 * 53 random bits as a number from 0 up to 1. The phone's own Math.random has only 2^31 different
 * courses, too few for ids that are made from it.
 */
export function fractionFrom(bytes: Uint8Array): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset)
  return (view.getUint32(0) * 2 ** 21 + (view.getUint32(4) >>> 11)) / 2 ** 53
}
