import type { Wheel } from '@/platform/wheel.types'

/** Phones have fingers. */
export const wheel: Wheel = { subscribe: () => () => {} }
