import type { ValueKind } from '@/indicators/value-kinds'

/** One value of a series, as a report prints it and as it is understood. */
export interface AllTrendsTestPoint {
  daysAgo: number
  rawValue: string
  numericValue?: number
  /** One of the levels of the series' scale. */
  ordinalValue?: string
  categoryValue?: string
  flag?: 'H' | 'L'
}

export interface AllTrendsTestSeries {
  key: string
  /** Series with the same one share a trend; else a series has its own. */
  groupKey?: string
  groupDisplayName?: string
  displayName: string
  rawName: string
  valueKind: ValueKind
  unit: string | null
  referenceLow: number | null
  referenceHigh: number | null
  specimenHint: 'serum' | 'urine' | 'blood'
  /** The ordered levels as JSON text, or "titer". */
  statusScale: string | null
  patternRaw?: string
  componentKind?: 'titer' | 'quant' | 'text'
  /** Oldest first. */
  points: readonly AllTrendsTestPoint[]
}

/** One series for each way in which a trend is drawn. */
export const ALL_TRENDS_TEST_SERIES: readonly AllTrendsTestSeries[] = [
  {
    key: 'vitamin-d',
    displayName: '维生素 D（数值演示）',
    rawName: '25-羟维生素D',
    valueKind: 'numeric',
    unit: 'ng/mL',
    referenceLow: 20,
    referenceHigh: 50,
    specimenHint: 'serum',
    statusScale: null,
    points: [
      { daysAgo: 120, rawValue: '16.8', numericValue: 16.8, flag: 'L' },
      { daysAgo: 60, rawValue: '24.5', numericValue: 24.5 },
      { daysAgo: 7, rawValue: '31.2', numericValue: 31.2 },
    ],
  },
  {
    key: 'urine-protein-status',
    displayName: '尿蛋白定性（状态演示）',
    rawName: '尿蛋白定性',
    valueKind: 'ordinal',
    unit: null,
    referenceLow: null,
    referenceHigh: null,
    specimenHint: 'urine',
    statusScale: '["阴性","±","+","++","+++"]',
    points: [
      { daysAgo: 120, rawValue: '阴性', ordinalValue: '阴性' },
      { daysAgo: 60, rawValue: '±', ordinalValue: '±' },
      { daysAgo: 7, rawValue: '++', ordinalValue: '++', flag: 'H' },
    ],
  },
  {
    key: 'urine-color',
    displayName: '尿液颜色（分类演示）',
    rawName: '尿液颜色',
    valueKind: 'categorical',
    unit: null,
    referenceLow: null,
    referenceHigh: null,
    specimenHint: 'urine',
    statusScale: null,
    points: [
      { daysAgo: 120, rawValue: '淡黄色', categoryValue: '淡黄色' },
      { daysAgo: 60, rawValue: '黄色', categoryValue: '黄色' },
      { daysAgo: 7, rawValue: '无色', categoryValue: '无色' },
    ],
  },
  {
    key: 'blood-smear-note',
    displayName: '血涂片描述（文字演示）',
    rawName: '外周血涂片描述',
    valueKind: 'text',
    unit: null,
    referenceLow: null,
    referenceHigh: null,
    specimenHint: 'blood',
    statusScale: null,
    points: [
      { daysAgo: 120, rawValue: '红细胞大小不等，建议结合纸质报告查看。' },
      { daysAgo: 60, rawValue: '白细胞形态未见明显异常。' },
      { daysAgo: 7, rawValue: '可见散在血小板，保留原文供下次就诊时参考。' },
    ],
  },
  {
    key: 'ana-pattern-titer',
    displayName: 'ANA 抗核抗体（滴度排版演示）',
    rawName: '抗核抗体',
    valueKind: 'categorical',
    unit: null,
    referenceLow: null,
    referenceHigh: null,
    specimenHint: 'serum',
    statusScale: 'titer',
    patternRaw: '胞浆颗粒型',
    componentKind: 'titer',
    points: [
      { daysAgo: 120, rawValue: '核颗粒型 1:1280', flag: 'H' },
      { daysAgo: 60, rawValue: '核颗粒型 1:3200', flag: 'H' },
      { daysAgo: 7, rawValue: '胞浆颗粒型 1:320', flag: 'H' },
    ],
  },
  {
    key: 'anti-sm-boundary',
    groupKey: 'anti-sm-boundary',
    groupDisplayName: '抗 Sm 抗体（边界排版演示）',
    displayName: '抗 Sm 抗体（边界排版演示）',
    rawName: '抗 Sm 抗体',
    valueKind: 'numeric',
    unit: 'AI',
    referenceLow: null,
    referenceHigh: 1,
    specimenHint: 'serum',
    statusScale: null,
    componentKind: 'quant',
    points: [
      { daysAgo: 120, rawValue: '>6.4', numericValue: 6.4, flag: 'H' },
      { daysAgo: 60, rawValue: '>7.2', numericValue: 7.2, flag: 'H' },
      { daysAgo: 7, rawValue: '>8.0', numericValue: 8, flag: 'H' },
    ],
  },
  {
    key: 'anti-sm-boundary-history',
    groupKey: 'anti-sm-boundary',
    groupDisplayName: '抗 Sm 抗体（边界排版演示）',
    displayName: '抗 Sm 抗体原文',
    rawName: '抗 Sm 抗体',
    valueKind: 'text',
    unit: 'AI',
    referenceLow: null,
    referenceHigh: 1,
    specimenHint: 'serum',
    statusScale: null,
    componentKind: 'text',
    points: [{ daysAgo: 7, rawValue: '>8.0', flag: 'H' }],
  },
]
