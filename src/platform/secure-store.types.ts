/** Secrets by key, encrypted by the phone. A key holds letters, digits, ".", "-" and "_". */
export interface SecureStore {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}
