import { reportAssociation } from '@/reports/report-associations'
import type { LabReportMaterialData } from '@/results/lab-report-data'
import { type ReportItem, reportItemValue } from '@/results/report-item'

/**
 * Puts what the person changed since the baseline onto a report that was saved again meanwhile. Lines that
 * either side removed stay removed, lines that either side added stay.
 */
export function mergeLocalReportEdit(
  committed: LabReportMaterialData,
  edited: LabReportMaterialData,
  baseline: LabReportMaterialData,
): LabReportMaterialData {
  const committedLines = new Map(committed.items.map((line) => [line.id, line]))
  const baselineLines = new Map(baseline.items.map((line) => [line.id, line]))
  const editedIds = new Set(edited.items.map((line) => line.id))

  const editedLines = edited.items.flatMap((line) => {
    const baselineLine = baselineLines.get(line.id)
    if (!baselineLine) return line
    const committedLine = committedLines.get(line.id)
    return committedLine ? mergeLine(committedLine, line, baselineLine) : []
  })
  const linesAddedMeanwhile = committed.items.filter(
    ({ id }) => !baselineLines.has(id) && !editedIds.has(id),
  )
  return {
    report: mergeMembers(committed.report, edited.report, baseline.report),
    items: [...editedLines, ...linesAddedMeanwhile],
  }
}

/**
 * What was measured is taken whole from one side, and so is the indicator and trend that the line belongs to:
 * a mixture would be another result, or name neither trend.
 */
function mergeLine(committed: ReportItem, edited: ReportItem, baseline: ReportItem): ReportItem {
  const takeWhole = <Block>(read: (line: ReportItem) => Block) =>
    read(isSame(read(edited), read(baseline)) ? committed : edited)
  return {
    ...mergeMembers(committed, edited, baseline),
    ...takeWhole(reportItemValue),
    ...takeWhole(reportAssociation),
  }
}

function mergeMembers<Data extends object>(committed: Data, edited: Data, baseline: Data): Data {
  const merged = { ...committed }
  // Those of the baseline too, for a member that is gone from the edit was cleared.
  for (const member of Object.keys({ ...baseline, ...edited }) as (keyof Data)[]) {
    if (!isSame(edited[member], baseline[member])) merged[member] = edited[member]
  }
  return merged
}

/** As stored: a missing value is null, and an object's members count in their order. */
function isSame(one: unknown, other: unknown) {
  return one === other || JSON.stringify(one ?? null) === JSON.stringify(other ?? null)
}
