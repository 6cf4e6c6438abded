import type { ReduceMotion } from '@/platform/reduce-motion.types'

const query = () => matchMedia('(prefers-reduced-motion: reduce)')

export const reduceMotion: ReduceMotion = {
  read: async () => query().matches,
  subscribe(listener) {
    const media = query()
    const pass = () => listener(media.matches)
    media.addEventListener('change', pass)
    return () => media.removeEventListener('change', pass)
  },
}
