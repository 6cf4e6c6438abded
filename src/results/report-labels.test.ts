import { expect, test } from 'vitest'
import {
  reportCategoryLabel,
  resolveLabReportCategory,
  resolveMedicalDocumentCategory,
} from '@/results/report-category'
import { formatReportStatus, formatReportType, specimenFamilyLabel } from '@/results/report-labels'

test.each([
  [null, '检验报告'],
  ['  ', '检验报告'],
  ['Lab Report', '检验报告'],
  ['lab-report', '检验报告'],
  ['OTHER', '检验报告'],
  ['any_snake_case_token', '检验报告'],
  [' 血常规 ', '血常规'],
  ['24小时尿蛋白', '24小时尿蛋白'],
  ['complete-blood-count', '血常规'],
  ['CBC panel', '血常规'],
  ['Urine Routine', '尿检'],
  ['Anti-dsDNA antibody', '免疫检验'],
  ['PT/INR', '凝血检验'],
  ['APTT', '凝血检验'],
  ['Prescription', '处方'],
  ['Prescription sheet', 'Prescription sheet'],
  ['Outpatient record', '门诊病历'],
  ['Thyroid panel', 'Thyroid panel'],
])('a report of the type %j is called %s', (type, label) => {
  expect(formatReportType(type)).toBe(label)
})

test.each([
  ['whatever', ' Endocrine ', 'thyroid'],
  ['尿常规', 'unheard of', 'urine'],
  ['24h尿蛋白定量', null, 'urine_protein'],
  ['24 小时 urine protein', null, 'urine_protein'],
  ['抗核抗体谱', null, 'autoantibody'],
  ['ANA谱', null, 'autoantibody'],
  ['甲状腺抗体', null, 'thyroid'],
  ['D-二聚体', null, 'coagulation'],
  ['血常规', null, 'blood'],
  ['肝功能', null, 'biochemistry'],
  ['C反应蛋白 CRP', null, 'immunology'],
  ['Blood gas analysis', null, 'lab_report'],
  [' ', null, 'lab_report'],
])('%j with the subcategory %j is of the category %s', (type, subcategory, category) => {
  expect(resolveLabReportCategory(type, subcategory)).toBe(category)
})

test('documents, states and specimens have their words', () => {
  const documents = ['prescription', 'procedure_form', 'Prescription', null]
  expect(documents.map(resolveMedicalDocumentCategory).map(reportCategoryLabel)).toEqual([
    '处方',
    '检查单',
    '病历',
    '病历',
  ])
  expect(['partially_verified', 'queued', null].map(formatReportStatus)).toEqual([
    '已保存',
    '待处理',
    '待处理',
  ])
  expect([' Serum ', 'whole blood', null].map(specimenFamilyLabel)).toEqual(['血清', null, null])
})
