import type { LabHistoryRepairUiState, RepairPhase } from '@/reports/repair-state'

/** How far the repair is: in batches while the service looks at the reports, otherwise in reports. Without a count until the total is known. */
export function progressOf(state: LabHistoryRepairUiState) {
  const { phase, processingStage } = state
  const isInBatches =
    phase === 'processing' && (processingStage === 'primary' || processingStage === 'verification')
  const done = isInBatches ? state.processedBatches : state.currentReports
  const total = isInBatches ? state.totalBatches : state.totalReports
  return {
    count: total > 0 ? `${done} / ${total}${isInBatches ? ' 批' : ''}` : null,
    share: total > 0 ? Math.min(1, done / total) : 0,
  }
}

const titles: Partial<Record<RepairPhase, string>> = {
  preparing: '正在准备检验记录',
  queued: '已排队，等待整理',
  applying: '正在安全应用整理结果',
  retrying: '自动重试中',
  needs_attention: '整理暂时停下',
}

export const activeTitle = (phase: RepairPhase) => titles[phase] ?? '正在整理旧检验记录'

/** What the person can count on while the repair is under way. */
export const activeText = (phase: RepairPhase) =>
  phase === 'needs_attention'
    ? '服务器暂时没有完成整理，每次回到应用时会再次查询。已经完成和原有的记录都不会丢失。'
    : '服务器会在后台自动完成全部重试。可以关闭 App，已经完成和原有的记录都不会丢失。'

/** What has come of a finished repair. */
export function completionCopy({
  totalReports,
  preservedReports,
  changedItems,
}: Pick<LabHistoryRepairUiState, 'totalReports' | 'preservedReports' | 'changedItems'>) {
  const kept = Math.max(0, preservedReports)
  const finished = Math.max(0, totalReports - kept)
  if (finished === 0 && totalReports > 0) {
    return {
      kind: 'none',
      title: '本次未能完成整理',
      body: '本次未能完成任何报告的整理，原有记录没有发生变化。',
    } as const
  }
  if (kept > 0) {
    return {
      kind: 'partial',
      title: '部分记录已整理',
      body: `已完成 ${finished} 张，${kept} 张保留原样。原始结果、单位和日期均未改变。`,
    } as const
  }
  const outcome = changedItems > 0 ? `调整 ${changedItems} 条项目归属` : '没有需要调整的项目'
  return {
    kind: 'full',
    title: '整理完成',
    body: `已检查 ${totalReports} 张检验单，${outcome}。`,
  } as const
}
