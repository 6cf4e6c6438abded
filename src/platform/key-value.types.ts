/** Small texts by key, readable by anyone who holds the phone unlocked: settings and marks, never secrets. */
export interface KeyValueStore {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
  keys(): Promise<string[]>
}
