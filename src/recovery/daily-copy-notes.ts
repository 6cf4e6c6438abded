import type { SqlValue } from '@/platform/database.types'

export type DailyTable = 'daily_checkins' | 'body_signal_entries'

// An earlier recovery left the days of older files as records on the timeline, told in these words. One that still
// reads exactly like its day was never touched, so nothing here may ever change.

const FIELD_LABELS = new Map(
  Object.entries({
    symptoms: '身体记录',
    name: '名称',
    medications: '服药记录',
    strength: '规格',
    note: '备注',
    plannedPills: '计划数量',
    mood: '心情',
    takenPills: '记录数量',
    fatigue: '精力',
    takenDoses: '记录次数',
    sleep: '睡眠',
    dosesPerDay: '每日次数',
    jointDiscomfort: '关节不适',
    pillsPerTime: '每次数量',
    rash: '皮疹',
    doseAmounts: '各次数量',
    fever: '发热',
    times: '时段',
    temperatureCelsius: '体温（°C）',
    takenMap: '已记录时段',
    mouthUlcer: '口腔溃疡',
    doseNotes: '时段备注',
    foamyOrBloodyUrine: '泡沫尿或血尿',
    unit: '单位',
    custom: '自定义记录',
    hasPlan: '有方案',
    medicationSideEffects: '用药反应',
    value: '值',
    medicationSideEffectsByMedication: '各药物反应',
    values: '值',
  }),
)

const FIELDS_WITH_VALUE_LABELS = ['mood', 'fatigue', 'sleep', 'jointDiscomfort', 'fever']

const VALUE_LABELS = new Map(
  Object.entries({
    happy: '愉快',
    poor: '睡得差',
    calm: '平静',
    none: '无',
    low: '低落',
    mild: '轻微',
    edgy: '烦躁',
    moderate: '中等',
    good: '精力充足',
    obvious: '明显',
    slightly_tired: '稍感疲倦',
    normal: '正常',
    quite_tired: '较疲倦',
    low_fever: '低热',
    need_rest: '需要休息',
    high_fever: '高热',
    restful: '睡得好',
    okay: '尚可',
    restless: '不安稳',
  }),
)

const CONTENT_COLUMNS: Record<DailyTable, [column: string, label: string][]> = {
  daily_checkins: [
    ['symptoms', '身体记录'],
    ['medications', '服药记录'],
  ],
  body_signal_entries: [['value_json', '身体记录']],
}

const MOST_LEVELS = 12

/** The notes of the record that was made from a day's row. Fails with "LEGACY_INVALID_JSON". */
export function legacyDailyCopyNotes(table: DailyTable, row: Record<string, SqlValue>) {
  const parts = row.note == null ? [] : [String(row.note)]
  for (const [column, label] of CONTENT_COLUMNS[table]) {
    const text = describe(parse(row[column]))
    if (text) parts.push(`${label}\n${text}`)
  }
  return parts.length ? parts.join('\n\n') : '日常记录'
}

function parse(json: SqlValue | undefined): unknown {
  try {
    return JSON.parse(String(json))
  } catch {
    throw new Error('LEGACY_INVALID_JSON')
  }
}

function describe(value: unknown, level = 0, field = ''): string {
  if (level > MOST_LEVELS) throw new Error('LEGACY_INVALID_JSON')
  if (value === null) return '未记录'
  if (typeof value === 'boolean') return value ? '是' : '否'
  if (typeof value === 'string') {
    return (FIELDS_WITH_VALUE_LABELS.includes(field) && VALUE_LABELS.get(value)) || value
  }
  if (Array.isArray(value)) {
    return value.map((element, index) => `${index + 1}. ${describe(element, level + 1)}`).join('\n')
  }
  if (typeof value !== 'object') return JSON.stringify(value)
  return Object.entries(value)
    .map(([name, member]) => {
      const label = FIELD_LABELS.get(name) ?? name
      return `${label}：${describe(member, level + 1, name)}`
    })
    .join('\n')
}
