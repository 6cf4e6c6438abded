import { randomUUID } from 'node:crypto'
import type { AddressInfo } from 'node:net'
import { serve } from '@hono/node-server'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { openAccountStore } from './account-store.ts'
import { accountEndpoints } from './accounts.ts'
import { announcementEndpoints } from './announcements.ts'
import { appReleaseEndpoints } from './app-releases.ts'
import { openBackupStore } from './backup-store.ts'
import { backupEndpoints } from './backups.ts'
import { openServiceDatabase } from './database.ts'
import { answerError, ServiceError, type ServiceEnv, type ServiceTools } from './endpoints.ts'
import { indicatorEndpoints } from './indicators.ts'
import { materialEndpoints } from './materials.ts'
import { memberImageEndpoints } from './member-images.ts'
import { openPaperStore, type RecognizedPaper } from './paper-store.ts'
import { openReadingStore } from './reading-store.ts'
import { openRecordStore } from './record-store.ts'
import { recordEndpoints } from './records.ts'
import { openRepairStore } from './repair-store.ts'
import { repairEndpoints } from './repairs.ts'
import { openSessionStore } from './session-store.ts'
import { openSignInCodes } from './sign-in-codes.ts'
import { createSteering, steeringEndpoints } from './steering.ts'
import { summaryEndpoints } from './summaries.ts'
import { uploadEndpoints } from './uploads.ts'

export interface ServiceOptions {
  /** ":memory:" forgets everything at the end. */
  databaseFile?: string
  /** Milliseconds since 1970; tests move it to let codes and tokens expire. */
  now?: () => number
  /** Stands for the e-mail. */
  onSignInCode?: (email: string, code: string) => void
  /** Called for each request as it comes in, before any steering. */
  onRequest?: (request: Request) => void
  /** Lets anybody who reaches the service steer it, by POST and DELETE "/steering". */
  steering?: boolean
}

/** With those that nothing answers yet: asking for them must give a 404 and not a page of the app. */
const servicePaths = [
  '/account',
  '/announcements',
  '/app-releases',
  '/auth',
  '/cloud-backup',
  '/files',
  '/indicators',
  '/lab-history-repairs',
  '/medical-documents',
  '/medical-records',
  '/member-report-images',
  '/observations',
  '/reports',
  '/steering',
  '/summary/generate',
  '/summary/generate-v2',
  '/sync',
  '/upload/queue-status',
  '/user-lab-concepts',
  '/users',
]

/** Tells the service's paths from the pages of the app, which stand beside them on one address. */
export function isServicePath(path: string, method = 'GET'): boolean {
  // The one path that is both: a page to open and the place to send an image to.
  if (path === '/upload') return method !== 'GET' && method !== 'HEAD'
  return servicePaths.some((each) => path === each || path.startsWith(`${each}/`))
}

const localNames = ['localhost', '127.0.0.1', '[::1]']

function isLocalOrigin(origin: string): boolean {
  return URL.canParse(origin) && localNames.includes(new URL(origin).hostname)
}

export function createService(options: ServiceOptions = {}) {
  const { databaseFile = '.data/service.db', now = Date.now, onSignInCode, onRequest } = options
  const db = openServiceDatabase(databaseFile)
  const accounts = openAccountStore(db, now)
  const sessions = openSessionStore(db, now)
  const codes = openSignInCodes(db, now)
  const readings = openReadingStore(db, now)
  const papers = openPaperStore(db, now, readings)
  const records = openRecordStore(db)
  const backups = openBackupStore(db, now)
  const repairs = openRepairStore(db, now)
  const lastCodes = new Map<string, string>()
  const closing = new AbortController()
  const steering = createSteering(closing.signal)

  const tools: ServiceTools = {
    db,
    now,
    signedIn(c) {
      const token = /^Bearer (\S+)$/i.exec(c.req.header('Authorization') ?? '')?.[1]
      const accountId = token && sessions.accountIdOf(token)
      const user = accountId && accounts.find(accountId)
      if (!user) throw new ServiceError(401, 'SIGNED_OUT', 'Please sign in.')
      return user
    },
  }

  const app = new Hono<ServiceEnv>()

  app.use((c, next) => {
    onRequest?.(c.req.raw)
    const origin = c.req.header('Origin')
    if (origin === undefined || isLocalOrigin(origin)) return next()
    throw new ServiceError(403, 'ORIGIN_REFUSED', 'This page may not use the service.')
  })
  // Only local pages come this far, such as the app on the port of its bundler.
  app.use(
    cors({
      origin: (origin) => origin || null,
      exposeHeaders: ['Retry-After', 'X-Content-Sha256'],
    }),
  )
  if (options.steering) app.route('/', steeringEndpoints(steering))
  app.use(steering.middleware)

  const sendCode = (email: string, code: string) => {
    lastCodes.set(email, code)
    onSignInCode?.(email, code)
  }
  app.route('/', accountEndpoints(tools, { accounts, sessions, codes, sendCode }))
  app.route('/', uploadEndpoints(tools, { accounts, papers, readings }))
  app.route('/', materialEndpoints(tools, papers))
  app.route('/', memberImageEndpoints(tools))
  app.route('/', recordEndpoints(tools, records))
  app.route('/', backupEndpoints(tools, backups))
  app.route('/', indicatorEndpoints(tools))
  app.route('/', repairEndpoints(tools, repairs))
  app.route('/', summaryEndpoints(tools, accounts))
  app.route('/', appReleaseEndpoints())
  app.route('/', announcementEndpoints())

  app.notFound((c) => answerError(c, new ServiceError(404, 'NOT_FOUND', 'There is nothing here.')))
  app.onError((error, c) => {
    if (error instanceof ServiceError) return answerError(c, error)
    // What was still under way when the service closed finds neither its delay nor the database.
    if (!closing.signal.aborted) console.error(error)
    return answerError(c, new ServiceError(500, 'SERVICE_FAILED', 'The service failed.'))
  })

  return {
    /** Wants the connection too, as the HTTP server hands it over; only so can it be dropped. */
    fetch: async (request: Request, connection?: ServiceEnv['Bindings']) =>
      app.fetch(request, connection),
    steer: steering.steer,
    resetSteering: steering.reset,
    lastSignInCode(email: string): string {
      const code = lastCodes.get(email)
      if (!code) throw new Error(`No code was sent to ${email}.`)
      return code
    },
    /** Tokens without the way through a code, for tests of what comes after it. */
    signIn: (email: string) => sessions.start(accounts.idFor(email)),
    /** Gives an account a paper as if it had been photographed, sent in and read. */
    putPaper: (email: string, paper: RecognizedPaper) => papers.put(accounts.idFor(email), paper),
    /** Offers to look at all lab reports of an account again. */
    offerRepair: (email: string) =>
      repairs.offer(accounts.idFor(email), {
        campaignKey: randomUUID(),
        repairScope: 'all',
        targetReportIds: [],
      }),
    /** Loses all rows of an account's record, as after a mishap at the service. */
    loseRecord: (email: string) => records.reset(accounts.idFor(email)),
    close() {
      closing.abort()
      db.close()
    },
  }
}

export type Service = ReturnType<typeof createService>

/** The service alone on an address of its own, for unit tests; it forgets everything at the end. */
export async function startService({
  port = 0,
  ...options
}: ServiceOptions & { port?: number } = {}) {
  const service = createService({ databaseFile: ':memory:', ...options })
  const server = await new Promise<ReturnType<typeof serve>>((resolve, reject) => {
    const starting = serve(
      { fetch: service.fetch, port, hostname: '127.0.0.1', overrideGlobalObjects: false },
      () => resolve(starting),
    )
    starting.on('error', reject)
  })
  return {
    ...service,
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      const closed = new Promise((resolve) => server.close(resolve))
      if ('closeAllConnections' in server) server.closeAllConnections()
      await closed
      service.close()
    },
  }
}
