import { vi } from 'vitest'

/** The images that the page under test has begun to load. A test lets each load or fail. */
export const imageLoads: HTMLImageElement[] = []

vi.stubGlobal(
  'Image',
  class {
    constructor() {
      imageLoads.push(this as unknown as HTMLImageElement)
    }
  },
)
