import { fractionFrom } from '@/platform/random-fraction'
import type { Random } from '@/platform/random.types'

const bytes = (count: number) => crypto.getRandomValues(new Uint8Array(count))

export const random: Random = {
  uuid: () => crypto.randomUUID(),
  fraction: () => fractionFrom(bytes(8)),
  bytes,
}
