import { useEffect, useRef, useState } from 'react'
import { useTrendFavorites } from '@/metrics/favorites/use-trend-favorites'
import { alerts } from '@/platform/alerts'
import { t } from '@/ui/locale'

const TOAST_MS = 1900

/** The star of one trend, and the words that confirm a press on it for a moment. */
export function useTrendStar(trendId: string) {
  const { isFavorite, toggle } = useTrendFavorites()
  const isWorking = useRef(false)
  const [isBusy, setIsBusy] = useState(false)
  const [toast, setToast] = useState<{ selected: boolean; message: string } | null>(null)
  useEffect(() => {
    if (!toast) return
    const timer = setTimeout(() => setToast(null), TOAST_MS)
    return () => clearTimeout(timer)
  }, [toast])

  async function press() {
    if (isWorking.current) return
    isWorking.current = true
    setIsBusy(true)
    try {
      const selected = await toggle(trendId)
      const message = selected ? 'metricHome.favoriteAddedToast' : 'metricHome.favoriteRemovedToast'
      setToast({ selected, message: t(message) })
    } catch {
      void alerts.show(t('metricHome.favoriteFailed'))
    } finally {
      isWorking.current = false
      setIsBusy(false)
    }
  }
  return { isFavorite: isFavorite(trendId), isBusy, toast, press }
}
