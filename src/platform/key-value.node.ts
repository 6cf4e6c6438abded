import type { KeyValueStore } from '@/platform/key-value.types'

const entries = new Map<string, string>()

export const keyValue: KeyValueStore = {
  get: async (key) => entries.get(key) ?? null,
  set: async (key, value) => void entries.set(key, value),
  remove: async (key) => void entries.delete(key),
  keys: async () => [...entries.keys()],
}

export function clearKeyValue() {
  entries.clear()
}
