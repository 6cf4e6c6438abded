import { dateDaysAgo } from '@/dev-seed/sample-days'
import { dailyMedicationRow, type SampleMedication } from '@/dev-seed/sample-medications'
import { deleteById, printRange, writeRow } from '@/dev-seed/sample-rows'
import type { Sql } from '@/platform/database.types'
import { nowISO, todayISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'

const HOSPITAL = '北京星澜医学中心（示例）'

const REPORTS = [
  { name: 'blood', daysAgo: 6, type: '血常规检验' },
  { name: 'immune', daysAgo: 2, type: '免疫检验' },
]

const INDICATORS = [
  { key: 'c3', nameZh: '补体 C3', category: 'activity', unit: 'g/L', low: 0.9, high: 1.8 },
  {
    key: 'anti_dsdna_quantitative',
    nameZh: '抗双链 DNA 抗体',
    category: 'activity',
    unit: 'IU/mL',
    low: 0,
    high: 100,
  },
  { key: 'wbc', nameZh: '白细胞计数', category: 'blood', unit: '×10⁹/L', low: 4, high: 10 },
]

/** The values of the three indicators. Only the last ones belong to a report that the record holds. */
const POINTS = [
  { daysAgo: 330, values: [0.62, 286, 3.4], reportType: '检验报告', reportId: null },
  { daysAgo: 230, values: [0.76, 192, 3.8], reportType: '检验报告', reportId: null },
  { daysAgo: 130, values: [0.93, 78, 4.5], reportType: '检验报告', reportId: null },
  { daysAgo: 2, values: [0.88, 148, 4.6], reportType: '免疫检验', reportId: 'promo-server-immune' },
]

const MEDICATIONS: readonly Omit<SampleMedication, 'reminds' | 'since'>[] = [
  {
    id: 'promo-med-hcq',
    name: '羟氯喹',
    strength: '200 mg',
    pills: 1,
    times: ['08:00', '20:00'],
    colour: 'mint',
    shape: 'oblong',
  },
  {
    id: 'promo-med-pred',
    name: '泼尼松',
    strength: '5 mg',
    pills: 2,
    times: ['08:00'],
    colour: 'amber',
    shape: 'round',
  },
  {
    id: 'promo-med-mmf',
    name: '吗替麦考酚酯',
    strength: '500 mg',
    pills: 1,
    times: ['08:00', '20:00'],
    colour: 'sky',
    shape: 'capsule',
  },
]

/** A small made-up record that looks right on the pictures in a store. Each run writes it anew for its day. */
export async function seedPromoScreenshotData() {
  const db = await getDb()
  const now = nowISO()
  for (const table of [
    'observations',
    'lab_reports',
    'medical_records',
    'daily_checkins',
    'medications',
  ]) {
    await deleteById(db, table, 'promo-')
  }
  await seedReports(db)
  await seedMedicalRecord(db, now)
  await seedObservations(db, now)
  await seedMedications(db, now)
  await seedCheckIn(db, now)
}

async function seedReports(db: Sql) {
  for (const { name, daysAgo, type } of REPORTS) {
    const date = dateDaysAgo(daysAgo)
    await writeRow(db, 'lab_reports', {
      id: `promo-report-${name}`,
      server_id: `promo-server-${name}`,
      image_uri: null,
      hospital_name: HOSPITAL,
      report_date: date,
      report_type: type,
      doctor_name: null,
      status: 'verified',
      created_at: `${date}T09:00:00.000Z`,
    })
  }
}

async function seedMedicalRecord(db: Sql, now: string) {
  const date = dateDaysAgo(1)
  await writeRow(db, 'medical_records', {
    id: 'promo-medical-record',
    image_uri: null,
    hospital_name: HOSPITAL,
    visit_date: date,
    chief_complaint: '复诊并查看近期检验结果',
    present_illness: '结合近期检验结果、日常症状与服药记录进行复诊。',
    past_history: null,
    diagnosis: '复诊记录',
    prescribed_medications: null,
    treatment: '按既定随访计划继续复诊。',
    notes: '宣传用虚拟数据，不含真实患者信息。',
    created_at: `${date}T10:00:00.000Z`,
    updated_at: now,
  })
}

async function seedObservations(db: Sql, now: string) {
  for (const [number, point] of POINTS.entries()) {
    for (const [index, { key, nameZh, category, unit, low, high }] of INDICATORS.entries()) {
      const value = point.values[index]!
      await writeRow(db, 'observations', {
        id: `promo-obs-${key}-${number}`,
        indicator_id: `promo-indicator-${key}`,
        indicator_key: key,
        indicator_name_zh: nameZh,
        display_category: category,
        canonical_unit: unit,
        observed_at: `${dateDaysAgo(point.daysAgo)}T09:00:00.000Z`,
        raw_value: String(value),
        raw_unit: unit,
        raw_flag: value < low ? 'L' : value > high ? 'H' : null,
        raw_reference_range: printRange(low, high),
        normalized_value: value,
        normalized_unit: unit,
        normalized_ref_low: low,
        normalized_ref_high: high,
        hospital_name: HOSPITAL,
        report_type: point.reportType,
        source_report_id: point.reportId,
        verification_status: 'verified',
        created_at: now,
      })
    }
  }
}

async function seedMedications(db: Sql, now: string) {
  const since = dateDaysAgo(365)
  for (const [index, medication] of MEDICATIONS.entries()) {
    const row = dailyMedicationRow({ ...medication, reminds: false, since }, index, now)
    await writeRow(db, 'medications', row)
  }
}

async function seedCheckIn(db: Sql, now: string) {
  const medications = MEDICATIONS.map(({ id, name, pills, times }) => ({
    medicationId: id,
    name,
    plannedPills: pills * times.length,
    takenPills: pills * times.length,
    dosesPerDay: times.length,
    pillsPerTime: pills,
    takenDoses: times.length,
  }))
  const symptoms = {
    fatigue: 'slightly_tired',
    jointDiscomfort: 'mild',
    rash: false,
    fever: 'normal',
    temperatureCelsius: 36.6,
  }
  await writeRow(db, 'daily_checkins', {
    id: 'promo-checkin-today',
    date: todayISO(),
    medications: JSON.stringify(medications),
    symptoms: JSON.stringify(symptoms),
    note: '下午有一点累，手指关节轻微不适。',
    created_at: now,
    updated_at: now,
  })
}
