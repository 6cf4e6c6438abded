export interface Random {
  uuid(): string
  /** From 0 up to, but not including, 1. */
  fraction(): number
  bytes(count: number): Uint8Array
}
