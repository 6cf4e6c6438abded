import type { ManualTimelineRecord } from '@/reports/by-hand/manual-record'

const LABELS: Readonly<Record<string, string>> = {
  medication_plan: '用药方案',
  visit_record: '就诊记录',
}

export function manualRecordLabel(type: string) {
  return LABELS[type] ?? '症状记录'
}

const MOST_THUMBNAILS = 3

/** What the card of a record shows: each kind has its own parts. */
export function getManualTimelineRecordPreview(record: ManualTimelineRecord, query = '') {
  const { type, title, departmentName, doctorName } = record
  const label = manualRecordLabel(type)
  const isVisit = type === 'visit_record'
  return {
    label,
    title: isVisit && title && title !== label ? title : null,
    hospital: isVisit ? record.hospitalName : null,
    visitPeople: isVisit ? [departmentName, doctorName].filter(Boolean).join(' · ') : '',
    examinationNotes: isVisit ? record.examinationNotes : null,
    notes: record.notes,
    medications: type === 'medication_plan' ? record.medications : [],
    attachments: record.attachments.slice(0, MOST_THUMBNAILS),
    searching: query.trim() !== '',
  }
}
