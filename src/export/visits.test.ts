import { expect, test } from 'vitest'
import {
  buildExportHospitalPreview,
  buildExportMedicalDocumentPreview,
  buildExportVisitPreview,
  clusterExportVisits,
  filterMedicalDocumentsForExport,
} from '@/export/visits'
import type { MedicalDocument } from '@/reports/papers/material-records'

const cluster = (...entries: [date: string, hospital: string][]) =>
  clusterExportVisits(
    entries.map(([date, hospitalName]) => ({ date, hospitalName, value: date })),
  ).map(({ id, hospitalName, items }) => [id, hospitalName, ...items].join(' '))

test('a visit reaches back seven days from its newest paper', () => {
  expect(cluster(['2024-05-01', '甲'], ['2024-05-09', ' 甲 '], ['2024-05-05', '甲'])).toEqual([
    'V01 甲 2024-05-09 2024-05-05',
    'V02 甲 2024-05-01',
  ])
})

test('visits of one day stand by name, those without a hospital and a date at the end', () => {
  expect(
    cluster(
      ['2024-05-09', ' '],
      ['', '甲'],
      ['', '甲'],
      ['2024-05-01', '中'],
      ['2024-05-01', '安'],
    ),
  ).toEqual([
    'V01 安 2024-05-01',
    'V02 中 2024-05-01',
    'V03 甲 ',
    'V04 甲 ',
    'V05 来源未记录 2024-05-09',
  ])
})

const paper = (id: string, documentDate: string | null, known: Partial<MedicalDocument> = {}) => ({
  id,
  documentDate,
  hospitalName: '甲',
  sections: [],
  extractionVersion: 1,
  createdAt: '2024-06-01T12:00:00.000Z',
  ...known,
})

test('papers are chosen and put in order by the day that is printed on them', () => {
  const papers = [
    paper('unreadable', '约五月'),
    paper('Chinese', '2023年5月1日'),
    paper('without a date', null),
    paper('earlier edit', '2024-03-05', { updatedAt: '2024-03-06' }),
    paper('later edit', '2024-03-05', { updatedAt: '2024-03-07' }),
  ]
  const idsSince = (since?: string) =>
    filterMedicalDocumentsForExport(papers, since).map(({ id }) => id)
  const recent = ['without a date', 'later edit', 'earlier edit']
  expect(idsSince()).toEqual([...recent, 'Chinese', 'unreadable'])
  expect(idsSince('2024-03-05')).toEqual([...recent, 'unreadable'])
})

test('the preview counts what each visit holds', () => {
  const report = { reportDate: '2024-03-04', createdAt: '', hospitalName: '甲' }
  const reports = [
    { ...report, observationCount: 20 },
    { ...report, observationCount: 3 },
    { ...report, observationCount: 9, reportDate: '2024-02-01' },
  ]
  const papers = [paper('a', '2024-03-05', { titleRaw: ' 心电图 ' }), paper('b', '2024/3/5')]
  expect(buildExportHospitalPreview([...reports, { ...reports[0]!, hospitalName: null }])).toEqual([
    {
      hospitalName: '甲',
      reportCount: 3,
      itemCount: 32,
      earliestDate: '2024-02-01',
      latestDate: '2024-03-04',
    },
    expect.objectContaining({ hospitalName: '未知医院', reportCount: 1 }),
  ])
  expect(buildExportMedicalDocumentPreview(papers)).toMatchObject([
    { title: '心电图', date: '2024-03-05', sectionLabels: [] },
    { title: '其他医疗资料', date: '2024-03-05' },
  ])
  expect(buildExportVisitPreview(reports, papers, '2024-03-01')).toEqual([
    {
      id: 'V01',
      hospitalName: '甲',
      earliestDate: '2024-03-04',
      latestDate: '2024-03-05',
      reportCount: 2,
      itemCount: 23,
      medicalDocumentCount: 2,
      documentTitles: ['心电图', '其他医疗资料'],
    },
  ])
})
