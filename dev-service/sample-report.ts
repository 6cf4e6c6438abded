/*
 * Builds recognized papers from fixed samples, so equal arguments give equal papers. Lab reports
 * are picked from a table by position and their compact lines are spread out into full items; the
 * other two kinds are written out in place. The caller's id and image pass through unchanged, and
 * the ids of lines and sections are derived from that id.
 */
import type { RecognizedPaper } from './paper-store.ts'

/**
 * One printed line, taken apart by position in sampleReport, so the order here and there must
 * match. The unit is null where the paper prints none.
 */
type Line = [
  name: string,
  indicator: string,
  result: string,
  unit: string | null,
  range: string,
  flag: string,
]

/**
 * All fields but date and lines are copied into the report's header as they stand, so a field
 * added here turns up there without further code. The date is a bare day, because the times of
 * collecting and reporting are appended to it.
 */
interface SampleReport {
  hospitalName: string
  departmentName: string
  doctorName: string | null
  reportType: string
  date: string
  lines: Line[]
}

/** Papers of one person from several hospitals and years, each printed in the hospital's own way. */
// oxfmt-ignore
const sampleReports: SampleReport[] = [
  {
    hospitalName: '云汀医院',
    departmentName: '风湿科',
    doctorName: null,
    reportType: '免疫检验',
    date: '2026-02-27',
    lines: [
      ['补体C3', 'c3', '0.62', 'g/L', '0.79-1.52', 'L'],
      ['补体C4', 'c4', '0.09', 'g/L', '0.16-0.38', 'L'],
      ['抗双链DNA抗体', 'anti_dsdna_quantitative', '186', 'IU/mL', '0-100', 'H'],
      ['白细胞计数', 'wbc', '4.1', '10^9/L', '3.5-9.5', 'N'],
      ['肌酐', 'creatinine', '58', 'μmol/L', '41-73', 'N'],
    ],
  },
  {
    hospitalName: '云汀市中心医院',
    departmentName: '肾内风湿科',
    doctorName: '顾以宁',
    reportType: '免疫检验',
    date: '2025-03-18',
    lines: [
      ['血清补体C3', 'c3', '71', 'mg/dL', '90～180', 'L'],
      ['血清补体C4', 'c4', '12.5', 'mg/dL', '10～40', ''],
      ['抗dsDNA抗体定量', 'anti_dsdna_quantitative', '42.6', 'IU/ml', '0.0～30.0', 'H'],
      ['抗核抗体(滴度)', 'ana_titer', '颗粒型 1:640', null, '<1:80', 'H'],
      ['白细胞', 'wbc', '5.35', '×10⁹/L', '4.00～10.00', ''],
      ['血肌酐', 'creatinine', '61', 'umol/L', '45～84', ''],
      ['尿蛋白质', 'urine_protein_qualitative', '++', null, '-', 'H'],
    ],
  },
  {
    hospitalName: '澜川医科大学附属第一医院',
    departmentName: '风湿免疫科',
    doctorName: '沈知远',
    reportType: '免疫检验',
    date: '2023-08-09',
    lines: [
      ['补体C3', 'c3', '0.884', 'g/L', '0.79-1.52', 'N'],
      ['抗双链DNA抗体IgG定量', 'anti_dsdna_quantitative', '73', 'IU/mL', '0-100', 'N'],
      ['抗核抗体滴度', 'ana_titer', '1:320', null, '<1:100', 'H'],
      ['白细胞计数', 'wbc', '6.02', '10^9/L', '3.5-9.5', 'N'],
      ['尿蛋白', 'urine_protein_qualitative', '1+', null, '阴性', 'H'],
    ],
  },
  {
    hospitalName: '禾屿区人民医院',
    departmentName: '发热门诊',
    doctorName: '冯砚',
    reportType: '血常规',
    date: '2021-11-02',
    lines: [
      ['白细胞总数', 'wbc', '10.8', '10*9/L', '3.5--9.5', '↑'],
      ['血色素', 'hgb', '118', 'g/L', '115--150', ''],
      ['血小板总数', 'plt', '203', '10*9/L', '125--350', ''],
      ['蛋白质', 'urine_protein_qualitative', '±', null, 'Neg', '↑'],
    ],
  },
]

/** A lab report as recognition reads it from a photo; after the last sample comes the first again. */
export function sampleReport(
  id: string,
  image?: RecognizedPaper['image'],
  at = 0,
): RecognizedPaper {
  // With four samples, 5 leaves a remainder of 1 and picks the second report. The "!" holds only
  // for whole numbers from 0 up.
  const { date, lines, ...header } = sampleReports[at % sampleReports.length]!
  // A result counts as numeric only if Number accepts the whole text: "0.62" becomes 0.62, while
  // "++", "1+" and "1:320" become null and survive in resultRaw alone. An empty flag becomes null,
  // but "N" is kept as printed. The specimen follows from the prefix of the key, so the line named
  // just "蛋白质" is still urine on a report of blood counts. Line ids count from 1: report "r"
  // starts with "r-1".
  return {
    kind: 'lab_report',
    id,
    image,
    data: {
      report: {
        ...header,
        collectedAt: `${date}T08:30:00.000Z`,
        reportedAt: `${date}T15:00:00.000Z`,
      },
      items: lines.map(
        ([rawName, indicatorKey, resultRaw, unitRaw, referenceRangeRaw, flagRaw], index) => ({
          id: `${id}-${index + 1}`,
          reportId: id,
          indicatorKey,
          rawName,
          resultRaw,
          resultNumeric: Number.isNaN(Number(resultRaw)) ? null : Number(resultRaw),
          unitRaw,
          referenceRangeRaw,
          flagRaw: flagRaw || null,
          verificationStatus: 'unverified',
          matchConfidence: 96,
          specimenHint: indicatorKey.startsWith('urine_') ? 'urine' : 'blood',
        }),
      ),
    },
  }
}

/** The other papers that recognition can make of a photo. */
export function sampleMedicalPaper(
  kind: 'medical_record' | 'medical_document',
  id: string,
  image?: RecognizedPaper['image'],
): RecognizedPaper {
  // Hospital, department and the day used below are those of the second lab sample, so the papers
  // read as one visit. Change them together to keep that.
  const hospital = { hospitalName: '云汀市中心医院', departmentName: '肾内风湿科' }
  // The parts of a document get ids that count from 1 but an order that counts from 0. Since the
  // ids contain the paper's id, papers with different ids don't share them.
  const data =
    kind === 'medical_record'
      ? {
          ...hospital,
          documentType: 'medical_record',
          visitDate: '2025-03-18',
          chiefComplaint: '复查',
          diagnosis: '系统性红斑狼疮',
          treatment: '继续目前用药，一个月后复查。',
          prescribedMedications: [
            { name: '羟氯喹', dose: '0.2g', frequency: '每日两次', note: '餐后' },
          ],
        }
      : {
          ...hospital,
          titleRaw: '超声检查报告单',
          doctorName: '顾以宁',
          documentDate: '2025-03-18',
          sections: [
            { id: `${id}-1`, labelRaw: '检查部位', valueRaw: '双肾', order: 0 },
            { id: `${id}-2`, labelRaw: '超声提示', valueRaw: '双肾未见明显异常', order: 1 },
          ],
          extractionVersion: 1,
        }
  return { kind, id, image, data }
}
