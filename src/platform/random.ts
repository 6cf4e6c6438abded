import { getRandomBytes, randomUUID } from 'expo-crypto'
import { fractionFrom } from '@/platform/random-fraction'
import type { Random } from '@/platform/random.types'

export const random: Random = {
  uuid: randomUUID,
  fraction: () => fractionFrom(getRandomBytes(8)),
  bytes: getRandomBytes,
}
