// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  acknowledgeLabHistoryRepairNotice,
  startLabHistoryRepair,
} from '@/lab-repair/repair-coordinator'
import { LabHistoryRepairHost } from '@/lab-repair/repair-host'
import { UpdateIntroScreen } from '@/lab-repair/update-intro-screen'
import { alerts, answerAlert } from '@/platform/alerts.node'
import {
  IDLE_LAB_HISTORY_REPAIR_STATE,
  type LabHistoryRepairUiState,
  publish,
} from '@/reports/repair-state'
import { SheetEdits, useEditsInSheet } from '@/ui/unsaved-edits'

// Without a factory the coordinator's functions become mocks, so the screens here get their state
// only through `publish`.
vi.mock('@/lab-repair/repair-coordinator')
const router = { dismissTo: vi.fn<(path: string) => void>() }
// The factory is hoisted above `router`, which works because `router` is read only when a
// component calls `useRouter`. All callers get the same object, so its calls can be checked.
vi.mock('expo-router', () => ({ useRouter: () => router }))
vi.mock('react-native-safe-area-context', () => ({
  useSafeAreaInsets: () => ({ top: 0, bottom: 0 }),
}))

type Changes = Partial<LabHistoryRepairUiState>

/**
 * Builds on the idle state each time, so nothing from an earlier `show` in the same test carries
 * over.
 */
const show = (changes: Changes) =>
  act(() => publish({ ...IDLE_LAB_HISTORY_REPAIR_STATE, availabilityResolved: true, ...changes }))
const offer: Changes = { isAvailable: true, campaignKey: 'spring', totalReports: 12 }
const working: Changes = { ...offer, phase: 'processing', isPersistent: true, isBlocking: true }
const finished: Changes = { phase: 'completed', isAvailable: true, completionPending: true }

const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * The asynchronous `act` lets the promises that the click sets off settle before the next step
 * looks at the screen.
 */
const press = (name: string | RegExp) => act(async () => void fireEvent.click(button(name)))

beforeEach(() => {
  vi.mocked(startLabHistoryRepair).mockResolvedValue()
  vi.mocked(acknowledgeLabHistoryRepairNotice).mockResolvedValue()
  // The published state lives outside the components and would otherwise reach into the next test.
  // This one leaves it open whether a repair is available.
  publish(IDLE_LAB_HISTORY_REPAIR_STATE)
})
afterEach(() => {
  cleanup()
  vi.clearAllMocks()
  // An alert that a test left unanswered would still be current in the next one, so they are
  // answered until none remains.
  for (let told = alerts.current(); told; told = alerts.current()) alerts.answer(told, 0)
})

const openHost = (isOnTabs = true) =>
  render(<LabHistoryRepairHost userId="mei" isOnTabs={isOnTabs} />)

// Null means that no card may appear. Batches are counted where the run has them, as in 2 / 5, and
// reports in the finalizing stage, as in 7 / 12; before there is a count, the card only invites a
// look.
test.each<[string, Changes, string | null]>([
  ['an offer', offer, '可以整理旧检验记录查看 ›一次检查历史项目归属'],
  [
    'the rest of an earlier run',
    { ...offer, repairScope: 'preserved' },
    '可以继续整理剩余 12 张查看 ›只处理上次未完成的检验单',
  ],
  ['an offer without reports', { ...offer, totalReports: 0 }, null],
  ['an offer that has no name', { ...offer, campaignKey: null }, null],
  [
    'work in batches',
    { ...working, processingStage: 'primary', processedBatches: 2, totalBatches: 5 },
    '正在整理旧检验记录2 / 5 批  ›',
  ],
  [
    'work without a count yet',
    { ...working, processingStage: 'primary' },
    '正在整理旧检验记录查看 ›',
  ],
  [
    'work on reports',
    { ...working, processingStage: 'finalizing', currentReports: 7 },
    '正在整理旧检验记录7 / 12  ›',
  ],
  ['a run that has stopped', { ...working, phase: 'needs_attention' }, '整理暂时停下0 / 12  ›'],
  ['a finished run', { ...finished, isPersistent: true }, null],
])('the card tells of %s', (_, state, text) => {
  openHost()
  show(state)
  // The name pattern covers both kinds of card, progress and offer. `queryByRole` gives null
  // instead of throwing, which the rows without a card need.
  const card = screen.queryByRole('button', { name: /点击查看进度|^可以/ })
  expect(card?.textContent ?? null).toBe(text)
})

test('the card stays away from other screens than the tabs, the notice does not', () => {
  openHost(false)
  show(working)
  expect(screen.queryAllByRole('button')).toEqual([])
  show(finished)
  // `getByRole` throws when nothing matches, so looking up the button is the check.
  button('知道了')
})

test('an offer that can not be taken now stays open for another try', async () => {
  vi.mocked(startLabHistoryRepair).mockRejectedValueOnce(new Error('offline'))
  openHost()
  show(offer)
  await press('可以整理旧检验记录')
  await press('开始整理')
  // Finds the button only if the first, rejected try left the offer open. The second call then
  // resolves.
  await press('开始整理')
  expect(startLabHistoryRepair).toHaveBeenCalledTimes(2)
})

// With 1 of 4 reports preserved, 3 count as completed. The trends are offered even for a run of 0
// reports, but not where all 4 were preserved.
test.each<[string, Changes, string, boolean]>([
  ['all', { totalReports: 4, changedItems: 3 }, '已检查 4 张检验单，调整 3 条项目归属。', true],
  ['all, without a change', { totalReports: 4 }, '已检查 4 张检验单，没有需要调整的项目。', true],
  ['none at all', { totalReports: 0 }, '已检查 0 张检验单，没有需要调整的项目。', true],
  [
    'a part',
    { totalReports: 4, preservedReports: 1 },
    '已完成 3 张，1 张保留原样。原始结果、单位和日期均未改变。',
    true,
  ],
  [
    'nothing',
    { totalReports: 4, preservedReports: 4 },
    '本次未能完成任何报告的整理，原有记录没有发生变化。',
    false,
  ],
])('the notice counts the reports of its own run: %s', (_, changes, text, hasTrends) => {
  openHost()
  show({ ...finished, ...changes })
  screen.getByText(text)
  expect(screen.queryByRole('button', { name: '查看趋势' }) !== null).toBe(hasTrends)
})

test('the notice leads to the trends once it is closed, and stays where that fails', async () => {
  // Only the first closing fails. The first press must therefore lead nowhere, and the second goes
  // through to the trends.
  vi.mocked(acknowledgeLabHistoryRepairNotice).mockRejectedValueOnce(new Error('disk full'))
  openHost()
  show({ ...finished, totalReports: 4 })
  await press('查看趋势')
  expect(router.dismissTo).not.toHaveBeenCalled()
  await press('查看趋势')
  expect(router.dismissTo).toHaveBeenCalledWith('/(tabs)/metrics')
})

/**
 * Stands in for a form with unsaved typing; it draws nothing and only reports an edit to the
 * surrounding `SheetEdits`.
 */
function TypedInSheet() {
  useEditsInSheet(true)
  return null
}

test('the notice leads nobody away from what they are typing in a sheet', async () => {
  render(
    <SheetEdits value={new Set()}>
      <TypedInSheet />
    </SheetEdits>,
  )
  openHost()
  show({ ...finished, totalReports: 4 })
  // The answer is prepared before the press that raises the alert and awaited after it. It chooses
  // to go on editing, so the way to the trends must stay closed.
  const kept = answerAlert('继续编辑')
  await press('查看趋势')
  await kept
  expect(router.dismissTo).not.toHaveBeenCalled()
})

/**
 * Shared by the tests below; `clearAllMocks` empties its calls after each of them.
 */
const onDone = vi.fn<(target?: 'trends') => Promise<void>>(async () => {})
const openIntroduction = (userId?: string) =>
  render(<UpdateIntroScreen userId={userId} onDone={onDone} />)

/** Goes to the last page that tells what is new. */
async function readNews() {
  await press('看看新功能')
  await press('下一步')
}

test('the introduction waits for the word about a repair, and ends without one', async () => {
  openIntroduction('mei')
  await readNews()
  // As long as availability is open, a third page is counted and the way on is disabled. The rest
  // of an earlier run does not earn that page, so the count drops to 2 / 2 and the introduction
  // can end.
  screen.getByText('2 / 3')
  expect(button('下一步')).toHaveProperty('disabled', true)
  show({ ...offer, repairScope: 'preserved' })
  screen.getByText('2 / 2')
  await press('开始使用')
  expect(onDone).toHaveBeenCalledWith(undefined)
})

test('without an account the introduction knows no repair', async () => {
  openIntroduction()
  await readNews()
  // No word about a repair has come here either, but without a user id there is nothing to wait
  // for.
  screen.getByText('2 / 2')
  await press('开始使用')
  expect(onDone).toHaveBeenCalledTimes(1)
})

test('who can not begin the repair now gets to their record all the same', async () => {
  vi.mocked(startLabHistoryRepair).mockRejectedValueOnce(new Error('offline'))
  openIntroduction('mei')
  // The offer is known before the news is read, so the third page is there and the button on the
  // second leads to it.
  show(offer)
  await readNews()
  await press('下一步')
  screen.getByText('12 张检验单')
  await press('开始重新校对')
  screen.getByText('暂时无法开始')
  button('重新尝试')
  // Leaving after a failed start passes no target, the same as an ordinary end.
  await press('在后台继续')
  expect(onDone).toHaveBeenCalledWith(undefined)
})

test('the introduction follows a repair that is under way to its end', async () => {
  openIntroduction('mei')
  show({ ...working, processingStage: 'verification', processedBatches: 2, totalBatches: 5 })
  screen.getByText('2 / 5 批')
  button('在后台继续')
  // The same mounted screen has to move from progress to outcome through the published state
  // alone.
  show({ ...finished, totalReports: 3, changedItems: 2 })
  screen.getByText('已检查 3 张检验单，调整 2 条项目归属。')

  // Closing the notice puts the state back to idle, as a real acknowledgement may do while the
  // screen is still mounted. The page must go on showing the outcome then, not fall back to the
  // introduction.
  vi.mocked(acknowledgeLabHistoryRepairNotice).mockImplementation(async () => {
    publish(IDLE_LAB_HISTORY_REPAIR_STATE)
  })
  await press('查看趋势')
  expect(onDone).toHaveBeenCalledWith('trends')
  screen.getByText('整理完成')
})
