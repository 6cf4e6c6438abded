import { Storage } from 'expo-sqlite/kv-store'
import type { KeyValueStore } from '@/platform/key-value.types'

export const keyValue: KeyValueStore = {
  get: (key) => Storage.getItemAsync(key),
  set: (key, value) => Storage.setItemAsync(key, value),
  remove: async (key) => void (await Storage.removeItemAsync(key)),
  keys: () => Storage.getAllKeysAsync(),
}
