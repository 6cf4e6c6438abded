/*
 * Turns three fixed lists into rows for records, their medicines and their pictures. Each entry
 * passes through writeRecord, which returns the record and, on the way, pushes the rows that hang
 * on it into two arrays shared with handRecordRows. Days and dates come from the life course and
 * medicines from prescribe, so a plan agrees with what is taken at that time. The ids are built
 * from type and date, which ties the three kinds of row together.
 */
import type { SampleRow } from '@/dev-seed/sample-rows'
import { type LifeCourse, startOfMonth } from '@/dev-seed/ten-years/life-course'
import { prescribe } from '@/dev-seed/ten-years/medicines'

/**
 * One shape for plans, visits and symptoms. Only month is required: a plan passes nothing else,
 * and its medicines are worked out from the day.
 */
interface HandRecord {
  month: number
  /** Of a visit to somebody else than the specialists, whose papers are kept as such. */
  title?: string
  hospital?: string
  department?: string
  doctor?: string
  findings?: string
  notes?: string
  hasPicture?: boolean
}

/**
 * No two entries may fall on the same day, because the date is all that tells the ids of one type
 * apart. The closest pair, 39.5 and 39.8, is about nine days apart. Some texts lean on each other:
 * the scan at 88.6 compares itself with the check-up at 76.8, a year before.
 */
const VISITS: readonly HandRecord[] = [
  {
    month: 3.4,
    title: '配防蓝光眼镜，顺便查视力',
    hospital: '禾屿区人民医院',
    department: '眼科',
    findings: '双眼视力1.0，散光无变化。',
  },
  {
    month: 9.2,
    title: '洗牙',
    hospital: '云汀明屿口腔门诊',
    department: '口腔科',
    findings: '轻度牙结石，牙龈少量出血。告诉医生在吃激素，医生没有拔智齿。',
    notes: '半年后再洗。',
  },
  {
    month: 16.5,
    title: '妇科体检',
    hospital: '云汀市中心医院',
    department: '妇科',
    doctor: '闻青霭',
    findings: '超声和筛查未见异常。',
  },
  {
    month: 23,
    title: '皮肤科看脱发',
    hospital: '云汀市中心医院',
    department: '皮肤科',
    findings: '毛囊镜未见疤痕，说随病情控制会长回来。',
  },
  {
    month: 32.6,
    title: '营养科咨询低盐饮食',
    hospital: '澜川医科大学附属第一医院',
    department: '临床营养科',
    doctor: '柏书瑶',
    findings: '每天盐不超过5克，优质蛋白按体重算。给了一周食谱。',
    notes: '食谱贴在冰箱上。',
    hasPicture: true,
  },
  {
    month: 39.5,
    title: '智齿拔除',
    hospital: '云汀明屿口腔门诊',
    department: '口腔外科',
    findings: '左下智齿拔除，提前问过风湿科医生用药怎么安排。',
    notes: '一周后复查伤口。',
  },
  {
    month: 39.8,
    title: '拔牙后复查',
    hospital: '云汀明屿口腔门诊',
    department: '口腔外科',
    findings: '伤口长得好，不用再来。',
  },
  {
    month: 47.3,
    title: '中医科调理睡眠',
    hospital: '云汀市中心医院',
    department: '中医科',
    doctor: '时润之',
    findings: '没有开汤药，教了穴位按揉，建议固定起床时间。',
  },
  {
    month: 60.2,
    title: '生育咨询',
    hospital: '澜川医科大学附属第一医院',
    department: '生殖与风湿联合门诊',
    doctor: '罗映秋',
    findings:
      '需要病情稳定半年以上，并提前换掉吗替麦考酚酯。抗SSA抗体阳性，孕期要多做胎儿心脏超声。',
    notes: '回家和家里人商量，暂时不急。',
  },
  {
    month: 69.4,
    title: '膝盖磕伤换药',
    hospital: '禾屿区人民医院',
    department: '急诊外科',
    findings: '清创包扎，没有骨折。',
    hasPicture: true,
  },
  {
    month: 76.8,
    title: '年度体检',
    hospital: '云汀安禾体检中心',
    findings: '甲状腺小结节，医生说一年后复查。其余和平时差不多。',
    hasPicture: true,
  },
  {
    month: 88.6,
    title: '甲状腺超声复查',
    hospital: '云汀市中心医院',
    department: '超声科',
    findings: '结节5毫米，边界清楚，和去年一样大。',
  },
  {
    month: 97.9,
    title: '学习自己打针',
    hospital: '澜川医科大学附属第一医院',
    department: '日间病房',
    findings: '护士看着我打了第二针，角度和停留时间都对了。',
    notes: '针剂放冰箱冷藏，打之前提前半小时拿出来。',
    hasPicture: true,
  },
  {
    month: 113.5,
    title: '洗牙和补牙',
    hospital: '云汀明屿口腔门诊',
    department: '口腔科',
    findings: '右上补了一颗，口干容易蛀牙，建议用含氟牙膏。',
  },
]

/**
 * Several of these lead up to a note in clinic-notes.ts, so their months have to stay before it:
 * the foam of 26.6 before the visit at 27, the rash of 62.2 before the one at 62.6.
 */
const SYMPTOMS: readonly HandRecord[] = [
  { month: 0.01, notes: '两边脸颊和鼻梁红成一片，摸上去发烫，下午体温37.8℃。', hasPicture: true },
  { month: 1.2, notes: '膝盖上下楼梯还疼，手指已经能握拳。' },
  { month: 11.1, notes: '感冒拖了几天，痰变黄，医院说暂时不用停免疫药。' },
  { month: 14.6, notes: '骑车忘了戴手套，右手三根手指白了一刻钟。', hasPicture: true },
  { month: 26.6, notes: '小便泡沫很细，冲水后还在，连着三天都这样。' },
  {
    month: 27.7,
    notes: '早上眼皮肿得睁不开，脚踝一按一个坑，体重三天涨了1.5公斤。',
    hasPicture: true,
  },
  { month: 31.7, notes: '发烧38.6℃，咳嗽，躺下就喘，第二天一早去了医院。' },
  { month: 33.8, notes: '小腿上青了好几块，没有碰到的印象。' },
  { month: 44.1, notes: '髋部酸痛一周，走路多了明显，约了磁共振。' },
  { month: 57.3, notes: '小便刺痛，一小时跑两次厕所，没有发烧。' },
  { month: 62.2, notes: '出差拍外景站了两天，脸上又红了，手指关节跟着肿起来。', hasPicture: true },
  { month: 78.9, notes: '嘴里两个溃疡，五天自己好了。' },
  { month: 93.6, notes: '总觉得累，尿里泡沫又多了，想起上次也是这样开始的。' },
  { month: 98.2, notes: '打针的地方红了硬币大一块，有点痒，第二天消了。', hasPicture: true },
  { month: 108.3, notes: '喉咙痛加流鼻涕，家里人先感冒的。' },
  { month: 119.2, notes: '早起手指发僵十分钟左右，活动开就好，先观察。' },
]

/** Visits of which she kept no paper: from a photographed one the app makes the plan by itself. */
const PLAN_MONTHS = [3.4, 30.2, 32.6, 50, 66, 74, 84, 98.6, 105, 107]

/** What she wrote down herself; the pictures of it are to stand in that directory. */
export function handRecordRows(life: LifeCourse, pictures: string) {
  // Filled by writeRecord while the records below are being mapped, so both arrays are complete
  // only after that.
  const medications: SampleRow[] = []
  const attachments: (SampleRow & { image_uri: string })[] = []

  const records = [
    ...PLAN_MONTHS.map((month) => writeRecord('medication_plan', { month })),
    ...VISITS.map((visit) => writeRecord('visit_record', visit)),
    ...SYMPTOMS.map((symptom) => writeRecord('symptom_record', symptom)),
  ]
  return { records, medications, attachments }

  function writeRecord(type: string, record: HandRecord): SampleRow {
    const isPlan = type === 'medication_plan'
    // A plan is dated to the day that the life course gives for the change, other records to the
    // start of their fraction of a month.
    const day = isPlan ? life.dayOfChange(record.month) : startOfMonth(record.month)
    // Carries the type, so a visit and a symptom of the same day still get different ids.
    const id = `ten-years-${type}-${life.dateOf(day)}`
    const writtenAt = `${life.dateOf(day)}T12:30:00.000Z`
    const times = { created_at: writtenAt, updated_at: writtenAt }
    if (isPlan) {
      // Positions count from 0 but the ids from 1: the first medicine has position 0 and an id
      // that ends in -1.
      for (const [position, { name, dose, frequency, note }] of prescribe(life, day).entries()) {
        medications.push({
          id: `${id}-${position + 1}`,
          record_id: id,
          name,
          strength: dose,
          directions: [frequency, note].filter(Boolean).join('；'),
          position,
          ...times,
        })
      }
    }
    if (record.hasPicture) {
      const pictureId = `${id}-picture`
      // The directory is put in front as it is, so it has to end with a slash. Each record has a
      // folder of its own, named by its id.
      const image_uri = `${pictures}${id}/${pictureId}.png`
      attachments.push({ id: pictureId, record_id: id, image_uri, position: 0, ...times })
    }
    // Fields that an entry leaves out become null, so that every row has the same columns.
    return {
      id,
      record_type: type,
      record_date: life.dateOf(day),
      title: record.title ?? null,
      hospital_name: record.hospital ?? null,
      department_name: record.department ?? null,
      doctor_name: record.doctor ?? null,
      examination_notes: record.findings ?? null,
      notes: record.notes ?? null,
      ...times,
    }
  }
}
