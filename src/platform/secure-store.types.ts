/**
 * Secrets by key, encrypted by the phone. In a browser they are encrypted with a key that no script can
 * read, or kept in the page's memory where the browser refuses to store anything. A key holds letters,
 * digits, ".", "-" and "_".
 */
export interface SecureStore {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}
