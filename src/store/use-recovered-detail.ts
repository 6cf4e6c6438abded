import { useCallback, useEffect, useRef, useState } from 'react'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'
import { subscribeLegacyRecovery } from '@/store/legacy-recovery-status'
import { useLocalReadRetry } from '@/ui/local-read-retry'

interface DetailState {
  /** Names the account's session and the record. */
  scope: string
  loading: boolean
  failed: boolean
}

interface Detail extends DetailState {
  reload: () => void
}

/**
 * Loads the one record that a screen shows. It is read again when recovery has brought in older rows, and twice
 * after a failure. `reset` has the screen drop the record before; `receive` may come more than once, also while
 * the person edits. Keep `read` between drawings: another one starts over.
 */
export function useRecoveredDetail<Data>(
  id: string | undefined,
  read: (id: string) => Promise<{ data: Data | null | undefined }>,
  receive: (detail: Data) => void,
  reset: () => void,
): Detail {
  const session = captureAccountSession()
  const scope = `${session.generation}:${session.userId}:${id}`
  const [held, setHeld] = useState<DetailState & { read: unknown }>()
  const handlers = useRef({ receive, reset })
  useEffect(() => {
    handlers.current = { receive, reset }
  })

  const readAgain = useRef(() => {})
  const reload = useCallback(() => readAgain.current(), [])
  const retry = useLocalReadRetry(reload, scope)

  useEffect(() => {
    const begunIn = captureAccountSession()
    let newest = 0

    async function load() {
      const own = ++newest
      try {
        assertAccountSession(begunIn)
        if (!id) throw new Error('DETAIL_ID_MISSING')
        const { data } = await read(id)
        assertAccountSession(begunIn)
        if (own !== newest) return
        if (!data) throw new Error('DETAIL_NOT_AVAILABLE')
        handlers.current.receive(data)
        retry.succeeded()
        setHeld({ scope, read, loading: false, failed: false })
      } catch {
        // Another account reads for itself, and a newer read tells its own outcome.
        if (own !== newest || captureAccountSession() !== begunIn) return
        setHeld({ scope, read, loading: false, failed: true })
        retry.failed()
      }
    }

    handlers.current.reset()
    readAgain.current = () => void load()
    const unsubscribe = subscribeLegacyRecovery((userId) => {
      if (userId === begunIn.userId) void load()
    })
    void load()
    return () => {
      newest += 1
      unsubscribe()
    }
  }, [id, read, scope, retry])

  const isCurrent = held?.scope === scope && held.read === read
  return { ...(isCurrent ? held : { scope, loading: true, failed: false }), reload }
}
