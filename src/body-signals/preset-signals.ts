import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'

export interface SignalLevel {
  value: string
  label: string
}

export interface BodySignalField {
  key: string
  label: string
  unit?: string
  /** Typed in whole numbers. */
  integer?: true
}

/** A signal that every person has. What `builtin` ones say stands in the day's check-in itself. */
export interface PresetBodySignal {
  id: string
  groupId: 'skin' | 'systemic' | 'mucosa' | 'lifestyle'
  name: string
  kind: 'scale' | 'builtin' | 'multi' | 'numeric' | 'numeric_group'
  enabledByDefault: boolean
  options?: readonly SignalLevel[]
  fields?: readonly BodySignalField[]
  allowsNote?: true
  builtinKey?: keyof CheckInSymptoms
}

export const PRESET_BODY_SIGNAL_GROUPS = [
  { id: 'skin', title: '皮肤与血管', hint: '看得见的那些' },
  { id: 'systemic', title: '神经与全身', hint: '说不清但很影响的' },
  { id: 'mucosa', title: '黏膜与关节', hint: '' },
  { id: 'lifestyle', title: '生活数据', hint: '' },
] as const

/** In the order in which lists show them. */
// oxfmt-ignore
export const PRESET_BODY_SIGNALS: readonly PresetBodySignal[] = [
  { id: 'raynaud', groupId: 'skin', name: '雷诺', kind: 'scale', enabledByDefault: false, options: levels('没出现', '偶尔', '频繁', '持续发作') },
  { id: 'purpura', groupId: 'skin', name: '紫癜', kind: 'scale', enabledByDefault: false, options: levels('没有', '少量', '成片', '大面积'), allowsNote: true },
  { id: 'ecchymosis', groupId: 'skin', name: '瘀斑', kind: 'scale', enabledByDefault: false, options: levels('没有', '一两处', '几处', '大片'), allowsNote: true },
  { id: 'hair_loss', groupId: 'skin', name: '脱发', kind: 'scale', enabledByDefault: false, options: levels('正常', '轻微', '明显', '大量掉') },
  { id: 'sun_discomfort', groupId: 'skin', name: '晒后不适', kind: 'scale', enabledByDefault: false, options: levels('没有', '轻微', '明显', '严重') },
  { id: 'rash', groupId: 'skin', name: '皮疹', kind: 'builtin', enabledByDefault: true, options: levels('没有', '有'), builtinKey: 'rash' },
  { id: 'brain_fog', groupId: 'systemic', name: '脑雾', kind: 'scale', enabledByDefault: false, options: levels('清楚', '有点钝', '明显', '想不动') },
  { id: 'head_discomfort', groupId: 'systemic', name: '头晕 / 头疼', kind: 'scale', enabledByDefault: false, options: levels('没有', '轻微', '明显', '难受') },
  { id: 'chest_tightness', groupId: 'systemic', name: '胸闷', kind: 'scale', enabledByDefault: false, options: levels('没有', '偶尔', '经常', '持续') },
  { id: 'fatigue', groupId: 'systemic', name: '疲劳感', kind: 'builtin', enabledByDefault: true, options: levels('还好', '有点累', '挺累', '需要休息'), builtinKey: 'fatigue' },
  { id: 'sleep', groupId: 'systemic', name: '睡眠', kind: 'builtin', enabledByDefault: true, options: levels('睡得好', '一般', '不安', '很差'), builtinKey: 'sleep' },
  { id: 'mood', groupId: 'systemic', name: '心情', kind: 'builtin', enabledByDefault: true, options: levels('平静', '低落', '焦虑', '烦躁'), builtinKey: 'mood' },
  { id: 'fever', groupId: 'systemic', name: '发热 / 体温', kind: 'builtin', enabledByDefault: true, options: levels('正常', '低热', '高热'), builtinKey: 'fever' },
  { id: 'dryness', groupId: 'mucosa', name: '干燥症状', kind: 'multi', enabledByDefault: false, fields: [{ key: 'eyes', label: '眼干' }, { key: 'mouth', label: '嘴干' }, { key: 'nose', label: '鼻干' }] },
  { id: 'mouth_ulcer', groupId: 'mucosa', name: '口腔溃疡', kind: 'builtin', enabledByDefault: true, options: levels('没有', '有'), builtinKey: 'mouthUlcer' },
  { id: 'joint_discomfort', groupId: 'mucosa', name: '关节不适', kind: 'builtin', enabledByDefault: true, options: levels('没有', '轻微', '中等', '明显'), builtinKey: 'jointDiscomfort' },
  { id: 'urine', groupId: 'mucosa', name: '泡沫尿 / 血尿', kind: 'builtin', enabledByDefault: true, options: levels('没有', '有'), builtinKey: 'foamyOrBloodyUrine' },
  { id: 'blood_pressure', groupId: 'lifestyle', name: '血压', kind: 'numeric_group', enabledByDefault: false, fields: [{ key: 'systolic', label: '收缩压', unit: 'mmHg', integer: true }, { key: 'diastolic', label: '舒张压', unit: 'mmHg', integer: true }, { key: 'pulse', label: '脉搏', unit: '次/分', integer: true }] },
  { id: 'weight', groupId: 'lifestyle', name: '体重', kind: 'numeric', enabledByDefault: false, fields: [{ key: 'weight', label: '体重', unit: 'kg' }] },
  { id: 'diet', groupId: 'lifestyle', name: '油盐糖', kind: 'numeric_group', enabledByDefault: false, fields: [{ key: 'oil', label: '油', unit: 'g' }, { key: 'salt', label: '盐', unit: 'g' }, { key: 'sugar', label: '糖', unit: 'g' }] },
]

export const PRESET_BODY_SIGNAL_BY_ID: ReadonlyMap<string, PresetBodySignal> = new Map(
  PRESET_BODY_SIGNALS.map((preset) => [preset.id, preset]),
)

export function defaultBodySignalFieldKeys({ fields = [] }: PresetBodySignal): string[] {
  return fields.map(({ key }) => key)
}

function levels(...labels: string[]): SignalLevel[] {
  return labels.map((label, position) => ({ value: `level_${position + 1}`, label }))
}
