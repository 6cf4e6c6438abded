/*
 * Supplies a fixed set of made-up timeline entries of three kinds, medication plans, symptom notes
 * and visits, that share one flat record shape. Dates are stored as distances in days, so the list
 * holds no calendar date and whoever turns it into stored records has to count back from a day of
 * their choice. Medicines that recur with the same directions are single shared objects that
 * several plans point to.
 */
import { HOSPITAL_A } from '@/dev-seed/export-results'

/**
 * The type doesn't tie the optional fields to `type`, so the compiler accepts a visit with
 * medications or a plan without any. The list below keeps its own pattern: plans fill only
 * `medications`, symptom records only `notes`, and visits carry at least a title, hospital,
 * department and examination notes.
 */
export interface TimelineTestRecord {
  id: string
  type: 'medication_plan' | 'symptom_record' | 'visit_record'
  /**
   * Need not be unique: 6 and 18 each occur twice, once for a visit and once for a symptom record,
   * which gives two days with more than one entry.
   */
  daysAgo: number
  title?: string
  hospitalName?: string
  departmentName?: string
  doctorName?: string
  /**
   * What came out of the visit itself. `notes` holds the free remark beside it, and the dental
   * visit fills both.
   */
  examinationNotes?: string
  notes?: string
  medications?: readonly { name: string; strength: string; directions: string }[]
}

/**
 * The same object stands in all three plans, so a change here shows in each of them, and code that
 * altered it through one plan would alter the others too. Prednisone (泼尼松) is written out in place
 * instead, because its directions differ: two tablets in the plan of 1 day ago, three in the one
 * of 12 days ago.
 */
const hydroxychloroquine = {
  name: '羟氯喹',
  strength: '0.2g/片',
  directions: '早晚各一片，饭后服用',
}
/**
 * In the plans of 27 days and 1 day ago but not in the one of 12 days ago, so that a comparison of
 * neighbouring plans finds a medicine that goes and comes back.
 */
const mycophenolate = { name: '吗替麦考酚酯', strength: '0.5g/片', directions: '早晚各一片' }

/**
 * Runs from the newest entry to the oldest, from 1 to 33 days ago. Nothing here sorts it, so a new
 * entry has to be put in its place by hand to keep that order.
 */
export const TIMELINE_TEST_RECORDS: readonly TimelineTestRecord[] = [
  {
    id: 'test-timeline-record-plan-current',
    type: 'medication_plan',
    daysAgo: 1,
    medications: [
      hydroxychloroquine,
      { name: '泼尼松', strength: '5mg/片', directions: '早餐后两片' },
      mycophenolate,
    ],
  },
  {
    id: 'test-timeline-record-symptom-wrist',
    type: 'symptom_record',
    daysAgo: 3,
    notes: '醒来时两边手腕有点僵，活动一会儿后缓解。',
  },
  {
    id: 'test-timeline-record-visit-breast',
    type: 'visit_record',
    daysAgo: 6,
    title: '乳腺超声复查',
    hospitalName: HOSPITAL_A,
    departmentName: '乳腺外科',
    doctorName: '林医生',
    examinationNotes: '已完成乳腺超声检查，纸质报告下次复诊时带上。',
  },
  {
    id: 'test-timeline-record-symptom-breast',
    type: 'symptom_record',
    daysAgo: 6,
    notes: '检查前有些紧张，晚上休息正常。',
  },
  {
    id: 'test-timeline-record-plan-adjustment',
    type: 'medication_plan',
    daysAgo: 12,
    medications: [
      hydroxychloroquine,
      { name: '泼尼松', strength: '5mg/片', directions: '早餐后三片，四周后重新评估' },
      { name: '钙尔奇D', strength: '600mg/片', directions: '午餐后一片' },
    ],
  },
  {
    id: 'test-timeline-record-visit-dental',
    type: 'visit_record',
    daysAgo: 18,
    title: '拔牙后复诊',
    hospitalName: '星河口腔医院（示例）',
    departmentName: '口腔外科',
    examinationNotes: '伤口愈合平稳，按医嘱继续观察。',
    notes: '下次洗牙前先确认当时的用药。',
  },
  {
    id: 'test-timeline-record-symptom-dental',
    type: 'symptom_record',
    daysAgo: 18,
    notes: '伤口局部轻微酸痛，没有发热。',
  },
  {
    id: 'test-timeline-record-plan-history',
    type: 'medication_plan',
    daysAgo: 27,
    medications: [hydroxychloroquine, mycophenolate],
  },
  {
    id: 'test-timeline-record-symptom-rash',
    type: 'symptom_record',
    daysAgo: 33,
    notes: '晒太阳后脸颊发红，已避开强光，继续观察变化。',
  },
]
