import type { ExchangeLimits } from '@/platform/http.types'

/**
 * Runs an exchange with the network and ends it, through the signal that it is given, when the caller
 * aborts it or its time is up. Whatever it fails with becomes one of the three network failures.
 */
export async function withinLimits<Result>(
  { signal, timeoutMs }: ExchangeLimits,
  usualTimeoutMs: number,
  exchange: (stop: AbortSignal) => Promise<Result>,
): Promise<Result> {
  if (signal?.aborted) throw new Error('NETWORK_ABORTED')
  const controller = new AbortController()
  let code = 'NETWORK_FAILED'
  function end(reason: string) {
    code = reason
    controller.abort()
  }
  const abort = () => end('NETWORK_ABORTED')
  const timer = setTimeout(() => end('NETWORK_TIMEOUT'), timeoutMs ?? usualTimeoutMs)
  signal?.addEventListener('abort', abort)
  try {
    return await exchange(controller.signal)
  } catch (cause) {
    // Some of the phone's services have a patience of their own.
    if (code === 'NETWORK_FAILED' && /time(d )?out/i.test(String(cause))) code = 'NETWORK_TIMEOUT'
    throw new Error(code, { cause })
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }
}
