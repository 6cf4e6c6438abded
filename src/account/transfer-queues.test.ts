import { beforeEach, expect, test } from 'vitest'
import {
  runAccountBackgroundTransfer,
  runImageTransfer,
  yieldToReportTransfers,
} from '@/account/transfer-queues'
import { changeAccountSession } from '@/store/account-session'

const done: string[] = []
const transfer = (name: string) => async () => {
  await new Promise((resolve) => setTimeout(resolve, 1))
  done.push(name)
  return name
}

beforeEach(() => {
  changeAccountSession('ana')
  done.length = 0
})

test('images go one at a time, the one that the person waits for next', async () => {
  const first = runImageTransfer(async () => {
    void runImageTransfer(transfer('report asked for later'), 0)
    return transfer('backup 1')()
  })
  const others = [
    runImageTransfer(transfer('backup 2')),
    runImageTransfer(transfer('report'), 0),
    runImageTransfer(() => Promise.reject(new Error('FAILED'))).catch(
      (error: Error) => error.message,
    ),
    runImageTransfer(transfer('backup 3')),
  ]
  expect(await Promise.all([first, ...others])).toEqual([
    'backup 1',
    'backup 2',
    'report',
    'FAILED',
    'backup 3',
  ])
  expect(done).toEqual(['report', 'backup 1', 'report asked for later', 'backup 2', 'backup 3'])
})

test('a transfer ends with its account', async () => {
  const waiting = runImageTransfer(transfer('image'))
  changeAccountSession('ben')
  await expect(waiting).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
  await expect(runAccountBackgroundTransfer('ana', transfer('pass'))).rejects.toThrow(
    'LOCAL_DB_ACCOUNT_CHANGED',
  )
  expect(done).toEqual([])
  const running = runImageTransfer(async () => changeAccountSession(null))
  await expect(running).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
})

test('a long pass lets reports go first wherever it pauses', async () => {
  const reports: Promise<string>[] = []
  const backup = runAccountBackgroundTransfer('ana', async () => {
    reports.push(runAccountBackgroundTransfer('ana', transfer('report'), 0))
    void runAccountBackgroundTransfer('ana', transfer('another pass'))
    await transfer('backup begins')()
    await yieldToReportTransfers('ana')
    await transfer('backup ends')()
  })
  await backup
  await yieldToReportTransfers('ben')
  expect(done).toEqual(['backup begins', 'report', 'backup ends'])
  expect(await reports[0]).toBe('report')
  await runAccountBackgroundTransfer('ana', transfer('later'))
  expect(done.slice(3)).toEqual(['another pass', 'later'])
})
