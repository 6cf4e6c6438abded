/*
 * Plays the server side of a lab history repair without analysing anything. An offer becomes a run
 * through `create`, the run takes reports through `keepReport`, and `commit` checks them and
 * starts a clock. From then on no job runs: `describe` works out the stage and the counts from the
 * time that has passed and from the run's fate. `markApplied` and `finish` end it, and reports
 * left without results become a new offer. Runs are stored as JSON, with a separate column telling
 * which one is open.
 */
import { createHash, randomUUID } from 'node:crypto'
import type {
  LabHistoryRepairActiveStatus,
  LabHistoryRepairReportUpload,
  LabHistoryRepairServerRun,
  RepairScope,
} from '../src/lab-repair/lab-history-repair-api.ts'
import type { ServiceDatabase } from './database.ts'
import { type RepairFate, ServiceError } from './endpoints.ts'

/** When each stage ends, in milliseconds after the last report has come. */
const stages = [
  ['queued', 800],
  ['primary', 2600],
  ['verification', 4200],
  ['finalizing', 5000],
] as const
/**
 * How long a run that "waits" stands still once its queue time is over. All later stages move back
 * by this much, so it ends at 5000 + 8000 = 13,000 ms.
 */
const restMs = 8000
const reportsABatch = 5

/** What an account is offered. */
interface Offer {
  campaignKey: string
  repairScope: RepairScope
  targetReportIds: string[]
}

interface Run extends Offer {
  id: string
  clientRunId: string
  /** "committed" says nothing yet of how far it is: that comes with time. */
  status: 'committed' | Exclude<LabHistoryRepairServerRun['status'], 'queued' | 'processing'>
  /**
   * As the phone announced it; `commit` refuses until exactly this many reports are there.
   */
  totalReports: number
  /**
   * Null until the commit, and again after a retry with new reports.
   */
  manifestHash: string | null
  /**
   * Milliseconds on the clock passed to the store; 0 before the first commit. All progress is
   * measured from here.
   */
  committedAt: number
  fate?: RepairFate
}

/**
 * Hashes the JSON text, so the order of members counts: equal values with their members in another
 * order give another hash.
 */
const sha256 = (value: unknown) => createHash('sha256').update(JSON.stringify(value)).digest('hex')

export function openRepairStore(db: ServiceDatabase, now: () => number) {
  db.exec(`
    CREATE TABLE IF NOT EXISTS repair_offers (
      account_id TEXT PRIMARY KEY REFERENCES accounts (id) ON DELETE CASCADE,
      offer_json TEXT NOT NULL
    );
    CREATE TABLE IF NOT EXISTS repairs (
      id TEXT PRIMARY KEY,
      account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
      is_open INTEGER NOT NULL DEFAULT 1,
      run_json TEXT NOT NULL
    );
    CREATE TABLE IF NOT EXISTS repair_reports (
      run_id TEXT NOT NULL REFERENCES repairs (id) ON DELETE CASCADE,
      report_id TEXT NOT NULL,
      sort_order INTEGER NOT NULL,
      upload_json TEXT NOT NULL,
      PRIMARY KEY (run_id, report_id)
    );
  `)

  // `where` becomes part of the SQL as it stands, so pass fixed text and hand over values through
  // the placeholders.
  function readRun(where: string, values: string[]): Run | undefined {
    const row = db.first<{ json: string }>(`SELECT run_json AS json FROM repairs ${where}`, values)
    return row && JSON.parse(row.json)
  }

  const findOpen = (accountId: string) =>
    readRun('WHERE account_id = ? AND is_open = 1', [accountId])

  function findOffer(accountId: string): Offer | undefined {
    const row = db.first<{ json: string }>(
      'SELECT offer_json AS json FROM repair_offers WHERE account_id = ?',
      [accountId],
    )
    return row && JSON.parse(row.json)
  }

  // The account is the primary key, so a new offer replaces the one before.
  function offer(accountId: string, offered: Offer) {
    db.run('INSERT OR REPLACE INTO repair_offers (account_id, offer_json) VALUES (?, ?)', [
      accountId,
      JSON.stringify(offered),
    ])
  }

  // The order matters to callers: the manifest hash is built from it, and it decides which reports
  // count as processed when only half are.
  const readUploads = (runId: string): LabHistoryRepairReportUpload[] =>
    db
      .all<{ json: string }>(
        'SELECT upload_json AS json FROM repair_reports WHERE run_id = ? ORDER BY sort_order',
        [runId],
      )
      .map(({ json }) => JSON.parse(json))

  // Writes the given run with the changes laid over it and doesn't read the stored one first, so
  // an outdated `run` would overwrite newer members. A member set to `undefined` vanishes from the
  // JSON.
  function change(run: Run, changes: Partial<Run>) {
    const changed = { ...run, ...changes }
    db.run('UPDATE repairs SET run_json = ? WHERE id = ?', [JSON.stringify(changed), run.id])
    return describe(changed)
  }

  /** How many reports have results. */
  function countProcessed({ fate, totalReports, status }: Run) {
    if (status === 'closed_unmodified' || fate === 'fails') return 0
    // Half is rounded up: of 3 reports 2 have results, and of 1 report that one.
    return fate === 'keeps half' ? Math.ceil(totalReports / 2) : totalReports
  }

  /** The run as the phone is told of it at this moment. */
  function describe(run: Run): LabHistoryRepairServerRun {
    // `fate` and `committedAt` are taken out so that the phone isn't told of them.
    const { committedAt, fate, status, ...told } = run
    const uploadedReports = readUploads(run.id).length
    // A last batch that isn't full counts as well: 12 reports make 3 batches.
    const totalBatches = Math.ceil(run.totalReports / reportsABatch)
    const account = { ...told, uploadedReports, totalBatches, lastErrorCode: null }
    const beginning = { ...account, processedReports: 0, processedBatches: 0, completedAt: null }
    if (status === 'uploading_manifest')
      return { ...beginning, status, processingStage: 'queued' as const }

    const processedReports = countProcessed(run)
    const end = {
      ...account,
      processedReports,
      preservedReports: run.totalReports - processedReports,
      processedBatches: totalBatches,
      processingStage: 'ready' as const,
      completedAt: new Date(committedAt).toISOString(),
    }
    // A status settled by a call holds whatever the time; only a committed run is worked out from
    // the clock below.
    if (status !== 'committed') return { ...end, status }

    let elapsedMs = now() - committedAt
    if (fate === 'waits' && elapsedMs >= stages[0][1]) {
      if (elapsedMs < stages[0][1] + restMs)
        return {
          ...beginning,
          status: 'processing',
          processingStage: 'retry_wait',
          nextRetryAt: new Date(committedAt + stages[0][1] + restMs).toISOString(),
          automaticRetryRound: 1,
        }
      // Takes the rest off the clock, so the run goes on where it stopped: 8800 ms after the
      // commit counts as 800, the start of "primary".
      elapsedMs -= restMs
    }
    // Finds the first stage that hasn't ended. An end belongs to the next stage, so 800 is already
    // "primary"; from 5000 on nothing is found and the run is over.
    const processingStage = stages.find(([, endMs]) => elapsedMs < endMs)?.[0]
    if (processingStage === 'queued') return { ...beginning, status: 'queued', processingStage }
    if (processingStage) {
      // Batches advance evenly from the end of the queue to the end of verification. At 2500 ms
      // the share is 1700 / 3400 = 0.5, so 2 of 4 batches are done. While finalizing it exceeds 1,
      // hence the cap below.
      const share = (elapsedMs - stages[0][1]) / (stages[2][1] - stages[0][1])
      return {
        ...beginning,
        status: 'processing',
        processingStage,
        processedBatches: Math.min(totalBatches, Math.floor(share * totalBatches)),
        processedReports: processingStage === 'finalizing' ? processedReports : 0,
      }
    }
    // This outcome is only told, not stored: the run stays "committed" until a call such as
    // `acceptPartial` or `markApplied` changes it.
    if (processedReports === run.totalReports) return { ...end, status: 'ready' }
    return { ...end, status: 'failed', lastErrorCode: 'REPAIR_ANALYSIS_FAILED' }
  }

  function close(accountId: string, run: Run, status: Run['status']) {
    // Does nothing if the run is no longer the open one, so closing twice is harmless and a closed
    // run keeps its status.
    if (findOpen(accountId)?.id !== run.id) return
    change(run, { status })
    db.run('UPDATE repairs SET is_open = 0 WHERE id = ?', [run.id])
  }

  return {
    describe,
    offer,

    active(accountId: string): LabHistoryRepairActiveStatus {
      const run = findOpen(accountId)
      // An open run hides any offer until it is closed.
      if (run) return { run: describe(run), canStartNew: false }
      const offered = findOffer(accountId)
      return { run: null, canStartNew: offered !== undefined, ...offered }
    },

    // The account is part of the condition, so the id of another account's run finds nothing.
    find: (accountId: string, id: string) =>
      readRun('WHERE account_id = ? AND id = ?', [accountId, id]),

    /** An account has one run at a time: whoever begins another one joins it. */
    create(accountId: string, clientRunId: string, totalReports: number) {
      const open = findOpen(accountId)
      // The caller's own id and count are dropped then; the open run keeps those it began with.
      if (open) return describe(open)
      const offered = findOffer(accountId)
      if (!offered) {
        throw new ServiceError(409, 'LAB_HISTORY_REPAIR_NOT_OFFERED', 'No repair is offered.')
      }
      const run: Run = {
        ...offered,
        id: randomUUID(),
        clientRunId,
        status: 'uploading_manifest',
        totalReports,
        manifestHash: null,
        committedAt: 0,
      }
      // The offer is used up in the same transaction that opens the run, so it can't start a
      // second one later.
      db.transaction(() => {
        db.run('INSERT INTO repairs (id, account_id, run_json) VALUES (?, ?, ?)', [
          run.id,
          accountId,
          JSON.stringify(run),
        ])
        db.run('DELETE FROM repair_offers WHERE account_id = ?', [accountId])
      })
      return describe(run)
    },

    /** Its hash is that of all members before the last two, in the order in which they came. */
    keepReport(run: Run, upload: LabHistoryRepairReportUpload) {
      // Taking two members out leaves the others in the order in which they came, and the hash
      // depends on that order.
      const { sortOrder, inputHash, ...report } = upload
      if (sha256(report) !== inputHash) {
        throw new ServiceError(400, 'LAB_HISTORY_REPAIR_HASH_WRONG', 'The report has another hash.')
      }
      // A report sent again replaces its earlier version and isn't counted twice.
      db.run(
        `INSERT OR REPLACE INTO repair_reports (run_id, report_id, sort_order, upload_json)
         VALUES (?, ?, ?, ?)`,
        [run.id, report.reportId, sortOrder, JSON.stringify(upload)],
      )
      return describe(run)
    },

    commit(run: Run, manifestHash: string, fate?: RepairFate) {
      // The phone must build the same list: sorted by `sortOrder`, with `clientReportId` before
      // `inputHash` in each entry.
      const manifest = readUploads(run.id).map(({ reportId, inputHash }) => ({
        clientReportId: reportId,
        inputHash,
      }))
      if (manifest.length !== run.totalReports || sha256(manifest) !== manifestHash) {
        const message = 'These are other reports than were sent.'
        throw new ServiceError(409, 'LAB_HISTORY_REPAIR_MANIFEST_WRONG', message)
      }
      // Starts the clock and fixes the fate, which stays until a retry clears it.
      return change(run, { status: 'committed', manifestHash, fate, committedAt: now() })
    },

    // Goes by the fate and the stored status, not by the clock.
    readProcessed: (run: Run) => readUploads(run.id).slice(0, countProcessed(run)),

    acceptPartial: (run: Run) =>
      change(run, { status: countProcessed(run) > 0 ? 'ready' : 'closed_unmodified' }),

    /** With other reports it begins anew; otherwise it goes through the same ones once more. */
    retry(run: Run, forceReupload: boolean, totalReports: number | null) {
      // Clearing the fate lets the second go succeed in full, and the new time sends it through
      // all stages again.
      const anew = { fate: undefined, committedAt: now() }
      if (!forceReupload) return change(run, { ...anew, status: 'committed' })
      // Old reports must go, or those not sent again would still count towards the new manifest.
      db.run('DELETE FROM repair_reports WHERE run_id = ?', [run.id])
      return change(run, {
        ...anew,
        status: 'uploading_manifest',
        totalReports: totalReports ?? run.totalReports,
        manifestHash: null,
      })
    },

    markApplied: (run: Run) => change(run, { status: 'applied' }),

    /** Reports that it has left as they were are offered once more. */
    finish(accountId: string, run: Run) {
      const left = readUploads(run.id).slice(countProcessed(run))
      const isPartial = run.status === 'applied' && left.length > 0
      // Has to be asked before `close` below. A repeated call finds the run closed and makes no
      // second offer.
      if (isPartial && findOpen(accountId)?.id === run.id) {
        offer(accountId, {
          campaignKey: run.campaignKey,
          repairScope: 'preserved',
          targetReportIds: left.map(({ reportId }) => reportId),
        })
      }
      // Passes the run's own status, so only the open mark changes.
      close(accountId, run, run.status)
    },

    abandon: (accountId: string, run: Run) => close(accountId, run, 'abandoned'),
  }
}

export type RepairStore = ReturnType<typeof openRepairStore>
