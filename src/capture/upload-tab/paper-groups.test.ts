import { expect, test } from 'vitest'
import { buildGroups, buildGroupsFromOverview } from '@/capture/upload-tab/paper-groups'
import type { ListedLabReport } from '@/reports/lab-report-store'
import type { LocalImageArchive } from '@/reports/papers/image-archive-store'
import type { LocalMedicalDocument, LocalMedicalRecord } from '@/reports/papers/material-records'

const none = { reports: [], medicalRecords: [], medicalDocuments: [], localImageArchives: [] }

const reportsOn = (...dates: string[]) =>
  dates.map((date) => ({ id: date, hospitalName: '云汀医院', collectedAt: `${date}T08:00:00Z` }))

const record = (id: string, visitDate: string) =>
  ({ id, visitDate, hospitalName: '云汀医院' }) as LocalMedicalRecord

const archive = (id: string, archiveDate: string) =>
  ({ id, archiveDate, hospitalName: '云汀医院' }) as LocalImageArchive

test.each([
  ['seven days apart are near', ['2024-03-08', '2024-03-01'], ['2024-03-01']],
  ['eight days apart are not', ['2024-03-09', '2024-03-01'], ['2024-03-09', '2024-03-01']],
  ['one leads to the next', ['2024-03-10', '2024-03-04', '2024-02-27'], ['2024-02-27']],
  // Clocks go forward or back in these weeks in many places.
  ['a week in spring', ['2026-03-29', '2026-03-22'], ['2026-03-22']],
  ['a week in autumn', ['2026-11-01', '2026-10-25'], ['2026-10-25']],
])('reports of one hospital: %s', (_, dates, groupDates) => {
  const groups = buildGroups({ ...none, reports: reportsOn(...dates) })
  expect(groups.map(({ date }) => date)).toEqual(groupDates)
})

test('records join the reports of their visit, and archives move its beginning', () => {
  const papers = {
    ...none,
    reports: reportsOn('2024-03-08'),
    medicalRecords: [record('old', '2024-01-01'), record('near', '2024/3/3 上午')],
    localImageArchives: [archive('before', '2024-03-02')],
  }
  expect(buildGroups(papers)).toMatchObject([
    { id: '2024-03-08', date: '2024-03-02', medicalRecords: [{ id: 'near' }] },
    { id: 'mr-old', date: '2024-01-01', reports: [] },
  ])
})

test('hospitals are told apart by their exact names, and papers without one share a name', () => {
  const document = { id: 'd', documentDate: '2024-03-01' } as LocalMedicalDocument
  const names = ['乙', '甲', '乙 ', undefined]
  const reports = names.map((hospitalName, at) => ({
    id: `${at}`,
    hospitalName,
    createdAt: '2024-03-01T08:00:00Z',
  }))
  const groups = buildGroups({ ...none, reports, medicalDocuments: [document] })
  expect(groups.map(({ hospitalName }) => hospitalName)).toEqual(['甲', '就诊记录', '乙', '乙 '])
  expect(groups[1]!.medicalDocuments).toEqual([document])
})

test('a paper with no date stands alone at the end', () => {
  const undated = { id: 'a', hospitalName: '云汀医院', collectedAt: '' }
  const reports = [undated, { ...undated, id: 'b' }, ...reportsOn('2024-03-01')]
  expect(buildGroups({ ...none, reports }).map(({ id }) => id)).toEqual(['2024-03-01', 'a', 'b'])
})

test('a report that is on the phone is listed once, as it is there', () => {
  const saved = {
    id: 'local',
    serverId: '7',
    reportDate: '2024-03-01',
    status: 'verified',
    observationCount: 5,
  } as ListedLabReport
  const overview = {
    ...none,
    localReports: [saved],
    serverReports: [{ id: '7', status: 'needs_review' }, ...reportsOn('2024-03-02')],
  }
  const listed = buildGroupsFromOverview(overview).flatMap(({ reports }) => reports)
  expect(listed).toMatchObject([
    { id: '2024-03-02' },
    { id: '7', status: 'verified', _count: { items: 5 } },
  ])
})
