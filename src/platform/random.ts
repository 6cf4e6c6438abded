import { getRandomValues, randomUUID } from 'expo-crypto'
import { fractionFrom } from '@/platform/random-fraction'
import type { Random } from '@/platform/random.types'

const bytes = (count: number) => getRandomValues(new Uint8Array(count))

export const random: Random = {
  uuid: randomUUID,
  fraction: () => fractionFrom(bytes(8)),
  bytes,
}
