import type { WheelZoom } from '@/platform/wheel-zoom.types'

export const wheelZoom: WheelZoom = { listen: () => () => {} }
