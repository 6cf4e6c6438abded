export const HOSPITAL_A = '星河市中心医院（示例）'
export const HOSPITAL_B = '云汐市人民医院（示例）'

export interface SampleIndicator {
  nameZh: string
  category: string | null
  unit: string | null
  refLow: number | null
  refHigh: number | null
}

export const SAMPLE_INDICATORS = {
  c3: { nameZh: '补体 C3', category: 'activity', unit: 'g/L', refLow: 0.9, refHigh: 1.8 },
  c4: { nameZh: '补体 C4', category: 'activity', unit: 'g/L', refLow: 0.1, refHigh: 0.4 },
  anti_dsdna_quantitative: {
    nameZh: '抗 dsDNA',
    category: 'activity',
    unit: 'IU/mL',
    refLow: 0,
    refHigh: 100,
  },
  esr: { nameZh: '红细胞沉降率', category: 'inflammation', unit: 'mm/h', refLow: 0, refHigh: 20 },
  crp: { nameZh: 'C 反应蛋白', category: 'inflammation', unit: 'mg/L', refLow: 0, refHigh: 5 },
  wbc: { nameZh: '白细胞', category: 'blood', unit: '×10⁹/L', refLow: 4, refHigh: 10 },
  hgb: { nameZh: '血红蛋白', category: 'blood', unit: 'g/L', refLow: 120, refHigh: 160 },
  plt: { nameZh: '血小板', category: 'blood', unit: '×10⁹/L', refLow: 100, refHigh: 300 },
  creatinine: { nameZh: '肌酐', category: 'renal', unit: 'μmol/L', refLow: 45, refHigh: 84 },
  alt: { nameZh: 'ALT', category: 'medication_metabolic', unit: 'U/L', refLow: 0, refHigh: 40 },
  upcr: { nameZh: '尿蛋白肌酐比', category: 'renal', unit: 'mg/mmol', refLow: 0, refHigh: 30 },
  bun: { nameZh: '尿素氮', category: 'renal', unit: 'mmol/L', refLow: 2.9, refHigh: 8.2 },
  urine_protein_qualitative: {
    nameZh: '尿蛋白定性',
    category: 'renal',
    unit: null,
    refLow: null,
    refHigh: null,
  },
  anti_ssa: {
    nameZh: '抗 SSA 抗体',
    category: 'pregnancy',
    unit: null,
    refLow: null,
    refHigh: null,
  },
  ana_titer: { nameZh: '抗核抗体滴度', category: null, unit: null, refLow: null, refHigh: null },
  urine_color: { nameZh: '尿液颜色', category: null, unit: null, refLow: null, refHigh: null },
} satisfies Record<string, SampleIndicator>

export interface SampleResult {
  id: string
  key: keyof typeof SAMPLE_INDICATORS
  result: number | string
  flag?: 'H' | 'L'
}

export interface SampleReport {
  date: string
  hospital: string
  type: string
  results: readonly SampleResult[]
}

/** The reports of four visits, then further ones for each way in which results are shown. */
export const SAMPLE_REPORTS: readonly SampleReport[] = [
  {
    date: '2025-07-10',
    hospital: HOSPITAL_A,
    type: '检验报告',
    results: [
      { id: 'test-obs-01', key: 'c3', result: 0.52, flag: 'L' },
      { id: 'test-obs-02', key: 'c4', result: 0.07, flag: 'L' },
      { id: 'test-obs-03', key: 'anti_dsdna_quantitative', result: 320, flag: 'H' },
      { id: 'test-obs-04', key: 'esr', result: 48, flag: 'H' },
      { id: 'test-obs-05', key: 'crp', result: 12.4, flag: 'H' },
      { id: 'test-obs-06', key: 'wbc', result: 3.2, flag: 'L' },
      { id: 'test-obs-07', key: 'hgb', result: 102, flag: 'L' },
      { id: 'test-obs-08', key: 'plt', result: 145 },
      { id: 'test-obs-09', key: 'creatinine', result: 68 },
      { id: 'test-obs-10', key: 'alt', result: 22 },
    ],
  },
  {
    date: '2025-10-22',
    hospital: HOSPITAL_B,
    type: '检验报告',
    results: [
      { id: 'test-obs-11', key: 'c3', result: 0.71, flag: 'L' },
      { id: 'test-obs-12', key: 'c4', result: 0.12 },
      { id: 'test-obs-13', key: 'anti_dsdna_quantitative', result: 180, flag: 'H' },
      { id: 'test-obs-14', key: 'upcr', result: 78, flag: 'H' },
      { id: 'test-obs-15', key: 'creatinine', result: 74 },
      { id: 'test-obs-16', key: 'wbc', result: 3.8, flag: 'L' },
      { id: 'test-obs-17', key: 'hgb', result: 108, flag: 'L' },
      { id: 'test-obs-18', key: 'alt', result: 35 },
    ],
  },
  {
    date: '2026-01-15',
    hospital: HOSPITAL_A,
    type: '检验报告',
    results: [
      { id: 'test-obs-19', key: 'c3', result: 0.88, flag: 'L' },
      { id: 'test-obs-20', key: 'c4', result: 0.18 },
      { id: 'test-obs-21', key: 'anti_dsdna_quantitative', result: 65 },
      { id: 'test-obs-22', key: 'esr', result: 18 },
      { id: 'test-obs-23', key: 'wbc', result: 4.6 },
      { id: 'test-obs-24', key: 'hgb', result: 118, flag: 'L' },
      { id: 'test-obs-25', key: 'plt', result: 188 },
    ],
  },
  {
    date: '2026-03-08',
    hospital: HOSPITAL_B,
    type: '检验报告',
    results: [
      { id: 'test-obs-26', key: 'c3', result: 0.68, flag: 'L' },
      { id: 'test-obs-27', key: 'c4', result: 0.09, flag: 'L' },
      { id: 'test-obs-28', key: 'anti_dsdna_quantitative', result: 148, flag: 'H' },
      { id: 'test-obs-29', key: 'esr', result: 34, flag: 'H' },
      { id: 'test-obs-30', key: 'upcr', result: 42, flag: 'H' },
    ],
  },
  {
    date: '2025-05-12',
    hospital: HOSPITAL_A,
    type: '检验报告',
    results: [
      { id: 'test-obs-line-c3-1', key: 'c3', result: 0.61, flag: 'L' },
      { id: 'test-obs-latest-bun-1', key: 'bun', result: 4.9 },
      { id: 'test-obs-profile-ssa-1', key: 'anti_ssa', result: '+', flag: 'H' },
    ],
  },
  {
    date: '2025-08-12',
    hospital: HOSPITAL_A,
    type: '检验报告',
    results: [{ id: 'test-obs-line-c3-2', key: 'c3', result: 0.74, flag: 'L' }],
  },
  {
    date: '2025-11-12',
    hospital: HOSPITAL_A,
    type: '检验报告',
    results: [
      { id: 'test-obs-line-c3-3', key: 'c3', result: 1.02 },
      { id: 'test-obs-latest-bun-2', key: 'bun', result: 6.1 },
      { id: 'test-obs-profile-ssa-2', key: 'anti_ssa', result: '++', flag: 'H' },
    ],
  },
  {
    date: '2026-04-12',
    hospital: HOSPITAL_A,
    type: '检验报告',
    results: [
      { id: 'test-obs-line-c3-4', key: 'c3', result: 0.82, flag: 'L' },
      { id: 'test-obs-latest-bun-3', key: 'bun', result: 7.4 },
      { id: 'test-obs-profile-ssa-3', key: 'anti_ssa', result: '+', flag: 'H' },
    ],
  },
  {
    date: '2025-05-12',
    hospital: HOSPITAL_B,
    type: '检验报告',
    results: [
      { id: 'test-obs-status-protein-1', key: 'urine_protein_qualitative', result: '阴性' },
    ],
  },
  {
    date: '2025-08-12',
    hospital: HOSPITAL_B,
    type: '检验报告',
    results: [{ id: 'test-obs-status-protein-2', key: 'urine_protein_qualitative', result: '±' }],
  },
  {
    date: '2025-11-12',
    hospital: HOSPITAL_B,
    type: '检验报告',
    results: [
      { id: 'test-obs-status-protein-3', key: 'urine_protein_qualitative', result: '+', flag: 'H' },
    ],
  },
  {
    date: '2026-04-12',
    hospital: HOSPITAL_B,
    type: '检验报告',
    results: [
      {
        id: 'test-obs-status-protein-4',
        key: 'urine_protein_qualitative',
        result: '++',
        flag: 'H',
      },
    ],
  },
]

/** Their results stand in the reports alone, on no indicator's trend. */
export const SAMPLE_DETAIL_REPORTS: readonly SampleReport[] = [
  {
    date: '2026-04-12',
    hospital: HOSPITAL_A,
    type: '自身抗体检验',
    results: [{ id: 'test-obs-detail-1', key: 'ana_titer', result: '1:320', flag: 'H' }],
  },
  {
    date: '2026-05-02',
    hospital: HOSPITAL_B,
    type: '尿常规',
    results: [{ id: 'test-obs-detail-2', key: 'urine_color', result: '淡黄色' }],
  },
]
