import { setTimeout as wait } from 'node:timers/promises'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { Hono, type MiddlewareHandler } from 'hono'
import {
  readJson,
  type RepairFate,
  ServiceError,
  type ServiceContext,
  type ServiceEnv,
} from './endpoints.ts'

/** What a test makes of the requests to one path. */
export interface Steering {
  /** "/auth/me", or "/auth/*" for all below it. */
  path: string
  method?: string
  /** How many requests it holds for; without a number until the reset. */
  times?: number
  delayMs?: number
  /** Sent in place of the service's own answer. A text goes out as it is, all else as JSON. */
  answer?: { status: number; body?: unknown; headers?: Record<string, string> }
  /** Cuts the connection before the service has done anything, or when only its answer is missing. */
  drop?: 'request' | 'answer'
  /**
   * Of a photo sent to "/upload": what is read in it in place of a lab report, "medical_record" or
   * "medical_document", or the code of an error.
   */
  reads?: string
  /** Of the request that commits the reports of a repair: what comes of it. */
  repair?: RepairFate
}

/** Of several steerings for one path the oldest holds until its times are used up. */
export function createSteering(closing: AbortSignal) {
  let steerings: { steering: Steering; left: number }[] = []

  function take(method: string, path: string): Steering | undefined {
    const found = steerings.find(({ steering }) => {
      if (steering.method && steering.method !== method) return false
      return steering.path.endsWith('/*')
        ? path.startsWith(steering.path.slice(0, -1))
        : path === steering.path
    })
    if (!found) return undefined
    found.left -= 1
    if (found.left <= 0) steerings = steerings.filter((each) => each !== found)
    return found.steering
  }

  const middleware: MiddlewareHandler<ServiceEnv> = async (c, next) => {
    const steering = take(c.req.method, c.req.path)
    if (!steering) return next()
    const { delayMs = 0, answer, drop, reads, repair } = steering
    if (delayMs > 0) await wait(delayMs, undefined, { signal: closing })
    if (drop === 'request') return cutConnection(c)
    if (answer) {
      const { status, body, headers } = answer
      const isText = typeof body === 'string' || body === undefined
      return new Response(isText ? (body ?? null) : JSON.stringify(body), {
        status,
        headers: { 'Content-Type': isText ? 'text/plain' : 'application/json', ...headers },
      })
    }
    c.set('reads', reads)
    c.set('repair', repair)
    await next()
    if (drop === 'answer') c.res = cutConnection(c)
  }

  return {
    middleware,
    steer(steering: Steering) {
      steerings.push({ steering, left: steering.times ?? Infinity })
    },
    reset() {
      steerings = []
    },
  }
}

export type SteeringDesk = ReturnType<typeof createSteering>

/** For a test in another process than the service. */
export function steeringEndpoints(desk: SteeringDesk) {
  const app = new Hono<ServiceEnv>()

  app.post('/steering', async (c) => {
    const steering = await readJson(c)
    if (!isSteering(steering)) {
      throw new ServiceError(400, 'BODY_INVALID', 'A steering needs at least a path.')
    }
    desk.steer(steering)
    return c.body(null, 204)
  })

  app.delete('/steering', (c) => {
    desk.reset()
    return c.body(null, 204)
  })

  return app
}

function isSteering(value: unknown): value is Steering {
  return (
    typeof value === 'object' && value !== null && 'path' in value && typeof value.path === 'string'
  )
}

function cutConnection(c: ServiceContext): Response {
  const socket = c.env.incoming?.socket
  if (!socket) throw new Error('A connection can only be dropped over HTTP.')
  // Browsers quietly send a GET again when a kept connection ends without a byte. One byte that is no
  // answer makes it the failure that it is meant to be.
  socket.end('-', () => socket.destroy())
  return new Response(null, RESPONSE_ALREADY_SENT)
}
