import { beforeEach, expect, test } from 'vitest'
import { stopClock } from '@/platform/clock.node'
import type {
  TimelineVisit,
  VisitMedicalDocument,
  VisitMedicalRecord,
  VisitReport,
} from '@/timeline/timeline-visit'
import { listVisitPapers, visitHitTags } from '@/timeline/visit-card/visit-papers'

beforeEach(() => stopClock('2026-03-05T12:00:00Z'))

const report: VisitReport = {
  id: 'r',
  serverId: '7',
  reportType: 'blood_test',
  collectedAt: '2026-03-01',
  status: 'verified',
  itemCount: 3,
}
const record: VisitMedicalRecord = {
  id: 'm',
  imageUrl: null,
  visitDate: null,
  departmentName: null,
  chiefComplaint: null,
  diagnosis: null,
  treatment: null,
  notes: null,
}
const document: VisitMedicalDocument = {
  id: 'd',
  imageUrl: null,
  titleRaw: '胸部CT',
  documentDate: '2025-02-01',
  departmentName: null,
  rawText: '',
}
const archive = {
  id: 'a',
  imageUri: '',
  archiveDate: '2026-03-01',
  archiveTime: null,
  departmentName: ' ',
  doctorName: null,
}
const visit: TimelineVisit = {
  id: 'v',
  hospitalName: '云汀医院',
  reports: [],
  medicalRecords: [],
  medicalDocuments: [],
  localImageArchives: [],
}

const rowOf = (papers: Partial<TimelineVisit>) => {
  const [{ title, date, detail, badge, path } = {}] = listVisitPapers({ ...visit, ...papers })
  return { row: [title, date, detail, badge?.text], opens: path !== null }
}

test.each([
  [{ reports: [report] }, ['血常规', '3月1日', '3 项检验已保存', '已保存'], true],
  [
    {
      reports: [
        {
          ...report,
          serverId: null,
          reportType: '',
          itemCount: 0,
          collectedAt: '',
          status: 'uploaded',
        },
      ],
    },
    ['检验报告', '', '0 项检验', '处理中'],
    false,
  ],
  [{ localImageArchives: [archive] }, ['原图存档', '3月1日', '未进行内容识别', '未识别'], true],
  [{ medicalRecords: [record] }, ['门诊病历', '', '点击填写病历信息', undefined], true],
  [
    { medicalRecords: [{ ...record, treatment: '复查', visitDate: '三月初' }] },
    ['门诊病历', '三月初', '点击查看详情', undefined],
    true,
  ],
  [
    {
      medicalRecords: [
        { ...record, diagnosis: '', chiefComplaint: '关节痛', departmentName: '风湿科' },
      ],
    },
    ['关节痛', '', '风湿科', undefined],
    true,
  ],
  [{ medicalDocuments: [document] }, ['胸部CT', '2025年2月1日', '查看识别原文', undefined], true],
  [
    { medicalDocuments: [{ ...document, titleRaw: ' ', rawText: '\n未见\n异常' }] },
    ['医疗资料', '2025年2月1日', '未见 异常', undefined],
    true,
  ],
])('%o is one row: %o', (papers, row, opens) => {
  expect(rowOf(papers)).toEqual({ row, opens })
})

test('a search names up to three papers that it found, each by the place where it did', () => {
  const rawText = `${'检查所见。'.repeat(500)}胸腔少量积液。`
  const found = {
    ...visit,
    reports: [report],
    medicalDocuments: [
      { ...document, rawText },
      { ...document, departmentName: '胸外科' },
      { ...document, titleRaw: '心胸影像' },
    ],
  }
  expect(visitHitTags(found, '胸')).toEqual(['胸部CT', '…所见。检查所见。胸腔少量积液。', '胸部CT'])
  expect(visitHitTags(found, 'ct')).toEqual(['胸部CT', '胸部CT'])
  expect(visitHitTags(found, '血')).toEqual(['血常规'])
  const diagnosed = {
    ...record,
    departmentName: '风湿科',
    diagnosis: '狼疮',
    treatment: '复查肾功',
  }
  const seen = { ...visit, medicalRecords: [diagnosed] }
  expect(visitHitTags(seen, '狼疮')).toEqual(['狼疮'])
  expect(visitHitTags(seen, '复查')).toEqual(['复查肾功'])
})
