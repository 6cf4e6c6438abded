import type { RecognizedPaper } from './paper-store.ts'

type Line = [
  name: string,
  indicator: string,
  result: string,
  unit: string,
  range: string,
  flag: string,
]

// oxfmt-ignore
const lines: Line[] = [
  ['补体C3', 'c3', '0.62', 'g/L', '0.79-1.52', 'L'],
  ['补体C4', 'c4', '0.09', 'g/L', '0.16-0.38', 'L'],
  ['抗双链DNA抗体', 'anti_dsdna_quantitative', '186', 'IU/mL', '0-100', 'H'],
  ['白细胞计数', 'wbc', '4.1', '10^9/L', '3.5-9.5', 'N'],
  ['肌酐', 'creatinine', '58', 'μmol/L', '41-73', 'N'],
]

/** A lab report as recognition reads it from a photo. */
export function sampleReport(id: string, image?: RecognizedPaper['image']): RecognizedPaper {
  return {
    kind: 'lab_report',
    id,
    image,
    data: {
      report: {
        hospitalName: '云汀医院',
        departmentName: '风湿科',
        doctorName: null,
        reportType: '免疫检验',
        collectedAt: '2026-02-27T08:30:00.000Z',
        reportedAt: '2026-02-27T15:00:00.000Z',
      },
      items: lines.map(
        ([rawName, indicatorKey, resultRaw, unitRaw, referenceRangeRaw, flagRaw], at) => ({
          id: `${id}-${at + 1}`,
          reportId: id,
          indicatorKey,
          rawName,
          resultRaw,
          resultNumeric: Number(resultRaw),
          unitRaw,
          referenceRangeRaw,
          flagRaw,
          verificationStatus: 'pending',
          matchConfidence: 96,
        }),
      ),
    },
  }
}
