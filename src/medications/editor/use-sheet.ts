import { useCallback, useState } from 'react'

/** What a sheet was opened for. It stays while the sheet slides away, so that nothing changes on it. */
export function useSheet<Request>() {
  const [{ request, visible }, setSheet] = useState<{ request: Request | null; visible: boolean }>({
    request: null,
    visible: false,
  })
  const open = (next: Request) => setSheet({ request: next, visible: true })
  const close = useCallback(() => setSheet((before) => ({ ...before, visible: false })), [])
  return { request, visible, open, close }
}
