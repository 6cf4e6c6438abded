import { afterAll } from 'vitest'

// What presses and moves goes on by timers, which must not find their page gone.
afterAll(async () => {
  if (!('document' in globalThis)) return
  const { cleanup } = await import('@testing-library/react')
  cleanup()
})
