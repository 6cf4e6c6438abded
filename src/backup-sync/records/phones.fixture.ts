import { vi } from 'vitest'
import type { RecordSyncApi } from '@/backup-sync/records/record-sync-api'
import { http } from '@/platform/http'
import { clearCurrentUser, deleteLocalUserDatabase, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { DISPLAY_GROUP_SCHEMA } from '@/user-metrics/display-group-store'
import { openServiceDatabase } from '../../../dev-service/database.ts'
import { openRecordStore } from '../../../dev-service/record-store.ts'

let currentApi: Partial<RecordSyncApi> = {}

/** To be put in the place of the one that speaks HTTP. */
export const createPhoneApi = () => currentApi as RecordSyncApi

type Loss = 'request' | 'answer'

let count = 0

/**
 * Phones of one person in one process: an account each on this side, one and the same at the service. Only one of
 * them is in use at a time.
 */
export function openPhones(options?: Parameters<typeof openRecordStore>[1]) {
  provideOpeningSteps({ ...simpleOpeningSteps, displayGroupSchema: DISPLAY_GROUP_SCHEMA })
  const database = openServiceDatabase(':memory:')
  database.exec("CREATE TABLE accounts (id TEXT PRIMARY KEY); INSERT INTO accounts VALUES ('ana')")
  const service = openRecordStore(database, options)
  const life = ++count
  const accounts = new Set<string>()
  let loses: Loss | null = null
  let waits = 0
  let isFull = false

  /** What leaves a phone or reaches it is text. */
  const copy = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value ?? null))

  async function answer<Value>(serve: () => Value): Promise<Value> {
    const loss = waits-- > 0 ? null : loses
    if (loss) loses = null
    if (loss === 'request') throw new Error('The request was lost.')
    const answer = serve()
    if (loss === 'answer') throw new Error('The answer was lost.')
    return copy(answer)
  }

  const api = {
    exchange: (request) =>
      answer(() => {
        if (isFull && (request.mutations.length > 0 || request.stagedBatchId))
          throw new Error('RECORD_SYNC_QUOTA_EXCEEDED')
        return service.exchange('ana', copy(request))
      }),
    stage: (batchId, partIndex, partCount, body) =>
      answer(() => service.stagePart('ana', { batchId, partIndex, partCount, body })),
    stagedParts: (batchId) => answer(() => ({ parts: service.stagedParts('ana', batchId) })),
    part: (revision, index) => answer(() => service.downloadPart('ana', revision, index)!),
  } satisfies Partial<RecordSyncApi>

  currentApi = api
  // The service has no copy of the record from earlier times.
  vi.spyOn(http, 'send').mockResolvedValue({ status: 404, headers: {}, text: '' })

  return {
    service,
    /** What the phones ask. */
    api,
    /** Lets the next request fail on its way there or back, or one after that. */
    lose(what: Loss | null, later = 0) {
      loses = what
      waits = later
    },
    /** Whether the service has no more room for changes. */
    fill(now: boolean) {
      isFull = now
    },
    async switchTo(phone: string) {
      const userId = `${phone}-${life}`
      accounts.add(userId)
      setCurrentUser(userId)
      return { userId, db: await getDb() }
    },
    /** The app ends, in the middle of whatever it does. */
    leave: clearCurrentUser,
    /** Hundreds of lives would fill the memory with open records. */
    async close() {
      clearCurrentUser()
      database.close()
      for (const userId of accounts) await deleteLocalUserDatabase(userId)
    },
  }
}

export type Phones = ReturnType<typeof openPhones>
