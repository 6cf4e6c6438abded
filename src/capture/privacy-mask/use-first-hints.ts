import { useEffect, useState } from 'react'
import { keyValue } from '@/platform/key-value'

const GUIDANCE_SEEN = 'privacy-mask-guidance-v2-seen'
const COACH_SEEN = 'privacy-mask-coach-v2-seen'

/** Each hint is offered once on a device, whether the person closes it or not. */
export function useFirstHints() {
  const [offered, setOffered] = useState({ guidance: false, coach: false })
  useEffect(() => {
    let isOpen = true
    async function offer() {
      const keys = [GUIDANCE_SEEN, COACH_SEEN]
      // Where that can't be read, a hint too many does no harm.
      const seen = await Promise.all(keys.map(keyValue.get)).catch(() => null)
      if (!isOpen) return
      setOffered({ guidance: !seen?.[0], coach: !seen?.[1] })
      if (!seen) return
      for (const [index, key] of keys.entries())
        if (!seen[index]) keyValue.set(key, '1').catch(() => {})
    }
    void offer()
    return () => {
      isOpen = false
    }
  }, [])
  return { ...offered, closeGuidance: () => setOffered({ ...offered, guidance: false }) }
}
