/** A line as its laboratory prints it, with the indicator that an earlier version of the service found for it. */
export type PrintedLine = readonly [
  name: string,
  abbreviation: string,
  unit: string | null,
  range: string | null,
  indicatorKey: string | null,
  more?: {
    method?: string
    pattern?: string
    /** No rule knew the name: a language model would have been asked. */
    isGuessed?: true
  },
]

export interface Panel {
  hospitalName: string
  reportType: string
  specimenHint: 'serum' | 'blood' | 'plasma'
  sectionNameRaw: string
  lines: readonly PrintedLine[]
}

export interface Paper {
  id: string
  reportDate: string | null
  panel: keyof typeof PANELS
  /** One for each line of the panel. */
  results: readonly string[]
}

// oxfmt-ignore
export const PANELS = {
  universityBlood: {
    hospitalName: '澜川医科大学附属第一医院',
    reportType: 'complete_blood_count',
    specimenHint: 'blood',
    sectionNameRaw: '血常规（五分类）',
    lines: [
      ['白细胞计数', 'WBC', '10^9/L', '3.5-9.5', 'wbc'],
      ['中性粒细胞百分比', 'NEUT%', '%', '40.0-75.0', 'neutrophil_pct'],
      ['淋巴细胞百分比', 'LYMPH%', '%', '20.0-50.0', 'lymphocyte_pct'],
      ['单核细胞百分比', 'MONO%', '%', '3.0-10.0', null],
      ['嗜酸性粒细胞百分比', 'EO%', '%', '0.4-8.0', null],
      ['嗜碱性粒细胞百分比', 'BASO%', '%', '0.0-1.0', null],
      ['中性粒细胞绝对值', 'NEUT#', '10^9/L', '1.80-6.30', 'neutrophil_count', { isGuessed: true }],
      ['淋巴细胞绝对值', 'LYMPH#', '10^9/L', '1.10-3.20', 'lymphocyte_count', { isGuessed: true }],
      ['单核细胞绝对值', 'MONO#', '10^9/L', '0.10-0.60', 'monocyte_count', { isGuessed: true }],
      ['嗜酸性粒细胞绝对值', 'EO#', '10^9/L', '0.02-0.52', null],
      ['红细胞计数', 'RBC', '10^12/L', '3.80-5.10', 'rbc_blood'],
      ['血红蛋白', 'HGB', 'g/L', '115-150', 'hgb'],
      ['红细胞压积', 'HCT', '%', '35.0-45.0', 'hematocrit'],
      ['平均红细胞体积', 'MCV', 'fL', '82.0-100.0', 'mean_corpuscular_volume'],
      ['平均红细胞血红蛋白量', 'MCH', 'pg', '27.0-34.0', 'mean_corpuscular_hemoglobin'],
      ['平均红细胞血红蛋白浓度', 'MCHC', 'g/L', '316-354', 'mean_corpuscular_hemoglobin_concentration'],
      ['红细胞分布宽度-CV', 'RDW-CV', '%', '11.0-15.0', 'red_cell_distribution_width'],
      ['血小板计数', 'PLT', '10^9/L', '125-350', 'plt'],
      ['血小板压积', 'PCT', '%', '0.11-0.28', null],
      ['平均血小板体积', 'MPV', 'fL', '9.4-12.5', 'mean_platelet_volume'],
      ['血小板分布宽度', 'PDW', 'fL', '9.0-17.0', null],
    ],
  },
  cityBlood: {
    hospitalName: '云汀市中心医院',
    reportType: 'complete_blood_count',
    specimenHint: 'blood',
    sectionNameRaw: '血细胞分析',
    lines: [
      ['白细胞', 'WBC', '×10⁹/L', '4.00～10.00', 'wbc', { isGuessed: true }],
      ['淋巴细胞比率', 'LY%', '%', '20.00～40.00', 'lymphocyte_pct', { isGuessed: true }],
      ['单核细胞比率', 'MO%', '%', '3.00～8.00', null],
      ['中性粒细胞比率', 'NE%', '%', '50.00～70.00', 'neutrophil_pct', { isGuessed: true }],
      ['嗜酸性粒细胞比率', 'EO%', '%', '0.50～5.00', null],
      ['嗜碱性粒细胞比率', 'BA%', '%', '0.00～1.00', null],
      ['淋巴细胞数', 'LY#', '×10⁹/L', '0.80～4.00', 'lymphocyte_count'],
      ['单核细胞数', 'MO#', '×10⁹/L', '0.12～0.80', 'monocyte_count'],
      ['中性粒细胞数', 'NE#', '×10⁹/L', '2.00～7.00', 'neutrophil_count'],
      ['嗜酸性粒细胞数', 'EO#', '×10⁹/L', '0.02～0.50', null],
      ['红细胞', 'RBC', '×10¹²/L', '3.50～5.00', 'rbc_blood'],
      ['血红蛋白浓度', 'HGB', 'g/L', '110～150', 'hgb'],
      ['红细胞比容', 'HCT', 'L/L', '0.330～0.450', 'hematocrit'],
      ['红细胞平均体积', 'MCV', 'fL', '80.0～100.0', 'mean_corpuscular_volume'],
      ['红细胞平均血红蛋白含量', 'MCH', 'pg', '26.0～34.0', 'mean_corpuscular_hemoglobin'],
      ['红细胞平均血红蛋白浓度', 'MCHC', 'g/L', '310～370', 'mean_corpuscular_hemoglobin_concentration'],
      ['红细胞体积分布宽度', 'RDW', '%', '11.5～14.5', 'red_cell_distribution_width'],
      ['血小板', 'PLT', '×10⁹/L', '100～300', 'plt'],
      ['血小板平均体积', 'MPV', 'fL', '7.0～13.0', 'mean_platelet_volume'],
      ['血小板比容', 'PCT', '%', '0.10～0.28', null],
      ['血小板体积分布宽度', 'PDW', '%', '9.0～17.0', null],
    ],
  },
  districtBlood: {
    hospitalName: '禾屿区人民医院',
    reportType: 'complete_blood_count',
    specimenHint: 'blood',
    sectionNameRaw: '血常规+CRP',
    lines: [
      ['白细胞总数', 'WBC', '10*9/L', '3.5--9.5', 'wbc', { isGuessed: true }],
      ['中性粒细胞百分率', 'NEU%', '%', '40--75', 'neutrophil_pct', { isGuessed: true }],
      ['淋巴细胞百分率', 'LYM%', '%', '20--50', 'lymphocyte_pct', { isGuessed: true }],
      ['单核细胞百分率', 'MON%', '%', '3--10', null],
      ['嗜酸性粒细胞百分率', 'EOS%', '%', '0.4--8', null],
      ['嗜碱性粒细胞百分率', 'BAS%', '%', '0--1', null],
      ['中性粒细胞数', 'NEU#', '10*9/L', '1.8--6.3', 'neutrophil_count'],
      ['淋巴细胞数', 'LYM#', '10*9/L', '1.1--3.2', 'lymphocyte_count'],
      ['红细胞总数', 'RBC', '10*12/L', '3.8--5.1', 'rbc_blood'],
      ['血色素', 'Hb', 'g/L', '115--150', 'hgb'],
      ['红细胞压积', 'HCT', '%', '35--45', 'hematocrit'],
      ['平均红细胞容积', 'MCV', 'fL', '82--100', 'mean_corpuscular_volume'],
      ['平均血红蛋白量', 'MCH', 'pg', '27--34', 'mean_corpuscular_hemoglobin'],
      ['平均血红蛋白浓度', 'MCHC', 'g/L', '316--354', 'mean_corpuscular_hemoglobin_concentration'],
      ['血小板总数', 'PLT', '10*9/L', '125--350', 'plt'],
      ['全血C反应蛋白', 'CRP', 'mg/L', '0--10', 'crp'],
    ],
  },
  universityChemistry: {
    hospitalName: '澜川医科大学附属第一医院',
    reportType: 'biochemistry',
    specimenHint: 'serum',
    sectionNameRaw: '生化全套',
    lines: [
      ['丙氨酸氨基转移酶', 'ALT', 'U/L', '7-40', 'alt'],
      ['天门冬氨酸氨基转移酶', 'AST', 'U/L', '13-35', 'ast'],
      ['γ-谷氨酰转肽酶', 'GGT', 'U/L', '7-45', 'ggt'],
      ['碱性磷酸酶', 'ALP', 'U/L', '35-100', 'alp'],
      ['总蛋白', 'TP', 'g/L', '65.0-85.0', 'total_protein'],
      ['白蛋白', 'ALB', 'g/L', '40.0-55.0', 'albumin'],
      ['球蛋白', 'GLO', 'g/L', '20.0-40.0', null],
      ['白蛋白/球蛋白', 'A/G', null, '1.2-2.4', null],
      ['前白蛋白', 'PA', 'mg/L', '180-350', null],
      ['总胆红素', 'TBIL', 'μmol/L', '0.0-21.0', 'total_bilirubin'],
      ['直接胆红素', 'DBIL', 'μmol/L', '0.0-8.0', 'direct_bilirubin'],
      ['间接胆红素', 'IBIL', 'μmol/L', '0.0-17.0', null],
      ['总胆汁酸', 'TBA', 'μmol/L', '0.0-10.0', null],
      ['尿素', 'UREA', 'mmol/L', '2.60-7.50', 'bun', { isGuessed: true }],
      ['肌酐', 'CREA', 'μmol/L', '41-73', 'creatinine', { method: '酶法' }],
      ['估算肾小球滤过率', 'eGFR', 'mL/min/1.73m²', '≥90', 'egfr'],
      ['尿酸', 'UA', 'μmol/L', '155-357', 'uric_acid'],
      ['胱抑素C', 'CysC', 'mg/L', '0.50-1.02', null],
      ['葡萄糖', 'GLU', 'mmol/L', '3.90-6.10', 'glucose'],
      ['总胆固醇', 'TC', 'mmol/L', '<5.20', null],
      ['甘油三酯', 'TG', 'mmol/L', '<1.70', null],
      ['高密度脂蛋白胆固醇', 'HDL-C', 'mmol/L', '>1.04', null],
      ['低密度脂蛋白胆固醇', 'LDL-C', 'mmol/L', '<3.40', null],
      ['钾', 'K', 'mmol/L', '3.50-5.30', 'potassium'],
      ['钠', 'Na', 'mmol/L', '137.0-147.0', 'sodium'],
      ['氯', 'Cl', 'mmol/L', '99.0-110.0', null],
      ['钙', 'Ca', 'mmol/L', '2.11-2.52', 'calcium'],
      ['乳酸脱氢酶', 'LDH', 'U/L', '120-250', null],
    ],
  },
  cityChemistry: {
    hospitalName: '云汀市中心医院',
    reportType: 'biochemistry',
    specimenHint: 'serum',
    sectionNameRaw: '肝肾功能+血脂+电解质',
    lines: [
      ['血清总蛋白', 'TP', 'g/L', '60.0～80.0', 'total_protein'],
      ['血清白蛋白', 'ALB', 'g/L', '35.0～55.0', 'albumin'],
      ['血清球蛋白', 'GLB', 'g/L', '20.0～35.0', null],
      ['白球比例', 'A/G', null, '1.0～2.5', null],
      ['谷丙转氨酶', 'GPT', 'IU/L', '0～40', 'alt', { isGuessed: true }],
      ['谷草转氨酶', 'GOT', 'IU/L', '0～40', 'ast', { isGuessed: true }],
      ['谷氨酰转肽酶', 'γ-GT', 'IU/L', '0～50', 'ggt', { isGuessed: true }],
      ['血清碱性磷酸酶', 'AKP', 'IU/L', '40～150', 'alp'],
      ['血清总胆红素', 'STB', 'umol/L', '3.4～20.5', 'total_bilirubin'],
      ['总胆汁酸', 'TBA', 'umol/L', '0.0～12.0', null],
      ['血尿素氮', 'BUN', 'mmol/L', '2.86～8.20', 'bun'],
      ['血肌酐', 'Scr', 'umol/L', '45～84', 'creatinine', { method: '苦味酸法' }],
      ['血尿酸', 'SUA', 'umol/L', '142～339', 'uric_acid'],
      ['空腹血糖', 'FPG', 'mmol/L', '3.89～6.11', 'glucose'],
      ['总胆固醇', 'CHOL', 'mmol/L', '2.80～5.70', null],
      ['甘油三酯', 'TG', 'mmol/L', '0.56～1.70', null],
      ['高密度脂蛋白胆固醇', 'HDL', 'mmol/L', '1.20～1.68', null],
      ['低密度脂蛋白胆固醇', 'LDL', 'mmol/L', '0.00～3.37', null],
      ['血钾', 'K+', 'mmol/L', '3.50～5.50', 'potassium'],
      ['血钠', 'Na+', 'mmol/L', '135～145', 'sodium'],
      ['血钙', 'Ca2+', 'mmol/L', '2.10～2.60', 'calcium'],
      ['非结合胆红素', 'IBIL', 'umol/L', '0.0～17.1', 'indirect_bilirubin'],
      ['前清蛋白', 'PAB', 'mg/L', '170～420', null],
      ['血清乳酸脱氢酶', 'LDH', 'IU/L', '109～245', 'ldh'],
    ],
  },
  universityImmunity: {
    hospitalName: '澜川医科大学附属第一医院',
    reportType: 'immunology',
    specimenHint: 'serum',
    sectionNameRaw: '体液免疫检验',
    lines: [
      ['免疫球蛋白G', 'IgG', 'g/L', '7.51-15.60', 'igg'],
      ['免疫球蛋白A', 'IgA', 'g/L', '0.82-4.53', 'iga'],
      ['免疫球蛋白M', 'IgM', 'g/L', '0.46-3.04', 'igm'],
      ['补体C3', 'C3', 'g/L', '0.79-1.52', 'c3', { method: '免疫比浊法' }],
      ['补体C4', 'C4', 'g/L', '0.16-0.38', 'c4', { method: '免疫比浊法' }],
      ['总补体活性', 'CH50', 'U/mL', '23-46', 'ch50'],
      ['补体C1q', 'C1q', 'mg/L', '159-233', 'complement_c1q'],
      ['C反应蛋白', 'CRP', 'mg/L', '0.00-5.00', 'crp'],
      ['抗双链DNA抗体IgG定量', 'anti-dsDNA', 'IU/mL', '0-100', 'anti_dsdna_quantitative', { method: 'ELISA' }],
      ['抗核小体抗体定量', 'AnuA', 'RU/mL', '0-20', 'anti_nucleosome_antibody', { method: 'ELISA' }],
      ['抗C1q抗体', 'anti-C1q', 'U/mL', '<10.0', 'anti_c1q_antibody'],
      ['类风湿因子', 'RF', 'IU/mL', '0.0-20.0', null],
      ['抗链球菌溶血素O', 'ASO', 'IU/mL', '0-200', null],
    ],
  },
  cityImmunity: {
    hospitalName: '云汀市中心医院',
    reportType: 'immunology',
    specimenHint: 'serum',
    sectionNameRaw: '免疫六项+抗dsDNA',
    lines: [
      ['血清IgG', 'IgG', 'g/L', '7.00～16.00', 'igg'],
      ['血清IgA', 'IgA', 'g/L', '0.70～4.00', 'iga'],
      ['血清IgM', 'IgM', 'g/L', '0.40～2.30', 'igm'],
      ['血清补体C3', 'C3', 'mg/dL', '90～180', 'c3'],
      ['血清补体C4', 'C4', 'mg/dL', '10～40', 'c4'],
      ['C-反应蛋白', 'CRP', 'mg/L', '0.0～8.0', 'crp'],
      ['超敏C-反应蛋白', 'hs-CRP', 'mg/L', '0.00～3.00', 'hs_crp'],
      ['类风湿因子', 'RF', 'IU/mL', '0.0～20.0', null],
      ['抗链球菌溶血素O', 'ASO', 'IU/mL', '0.0～200.0', null],
      ['血清铁蛋白', 'SF', 'µg/L', '12.0～150.0', 'ferritin'],
      ['抗dsDNA抗体定量', 'dsDNA', 'IU/ml', '0.0～30.0', 'anti_dsdna_quantitative', { method: '化学发光法' }],
    ],
  },
  universityAntibodies: {
    hospitalName: '澜川医科大学附属第一医院',
    reportType: 'autoantibody',
    specimenHint: 'serum',
    sectionNameRaw: '自身抗体谱',
    lines: [
      ['抗核抗体', 'ANA', null, '阴性', 'ana', { method: '间接免疫荧光法' }],
      ['抗核抗体滴度', 'ANA titer', null, '<1:100', 'ana_titer', { method: '间接免疫荧光法', pattern: '核颗粒型' }],
      ['抗双链DNA抗体（绿蝇短膜虫）', 'anti-dsDNA', null, '阴性', 'anti_dsdna_qualitative', { method: '间接免疫荧光法' }],
      ['抗U1-RNP抗体', 'nRNP', null, '阴性', 'anti_rnp'],
      ['抗Sm抗体', 'Sm', null, '阴性', 'anti_sm'],
      ['抗SSA抗体', 'SSA', null, '阴性', 'anti_ssa'],
      ['抗Ro-52抗体', 'Ro-52', null, '阴性', 'ro52'],
      ['抗SSB抗体', 'SSB', null, '阴性', 'anti_ssb'],
      ['抗Scl-70抗体', 'Scl-70', null, '阴性', null],
      ['抗Jo-1抗体', 'Jo-1', null, '阴性', null],
      ['抗着丝点抗体', 'CENP B', null, '阴性', null],
      ['抗核糖体P蛋白抗体', 'Rib-P', null, '阴性', 'anti_ribosomal_p'],
      ['抗心磷脂抗体IgG', 'aCL-IgG', 'GPL/mL', '<12.0', 'anti_cardiolipin_igg'],
      ['抗心磷脂抗体IgM', 'aCL-IgM', 'MPL/mL', '<12.0', 'anti_cardiolipin_igm'],
      ['抗β2糖蛋白I抗体IgG', 'aβ2GPI-IgG', 'RU/mL', '<20.0', 'anti_beta2gp1_igg'],
    ],
  },
  cityAntibodies: {
    hospitalName: '云汀市中心医院',
    reportType: 'autoantibody',
    specimenHint: 'serum',
    sectionNameRaw: '抗核抗体谱',
    lines: [
      ['抗核抗体(滴度)', 'ANA', null, '<1:80', 'ana_titer', { method: '免疫荧光法' }],
      ['抗nRNP抗体', 'nRNP/Sm', null, '阴性(-)', 'anti_rnp'],
      ['抗Smith抗体', 'Sm', null, '阴性(-)', 'anti_sm'],
      ['抗SSA/Ro抗体', 'SSA', null, '阴性(-)', 'anti_ssa'],
      ['抗SSA/Ro52抗体', 'Ro-52', null, '阴性(-)', 'ro52'],
      ['抗SSB/La抗体', 'SSB', null, '阴性(-)', 'anti_ssb'],
      ['核糖体P蛋白抗体', 'rRNP', null, '阴性(-)', 'anti_ribosomal_p'],
      ['抗线粒体抗体M2型', 'AMA-M2', null, '阴性(-)', 'ama_m2'],
    ],
  },
  universityClotting: {
    hospitalName: '澜川医科大学附属第一医院',
    reportType: 'coagulation',
    specimenHint: 'plasma',
    sectionNameRaw: '凝血功能',
    lines: [
      ['凝血酶原时间', 'PT', 's', '9.4-12.5', 'pt'],
      ['国际标准化比值', 'INR', null, '0.80-1.20', 'pt_inr'],
      ['活化部分凝血活酶时间', 'APTT', 's', '25.1-36.5', 'aptt'],
      ['纤维蛋白原', 'FIB', 'g/L', '2.00-4.00', 'fibrinogen'],
      ['凝血酶时间', 'TT', 's', '10.3-16.6', 'thrombin_time'],
      ['D-二聚体', 'D-D', 'mg/L FEU', '0.00-0.55', 'd_dimer'],
    ],
  },
  universityThyroid: {
    hospitalName: '澜川医科大学附属第一医院',
    reportType: 'thyroid',
    specimenHint: 'serum',
    sectionNameRaw: '甲状腺功能七项',
    lines: [
      ['游离三碘甲状腺原氨酸', 'FT3', 'pmol/L', '3.10-6.80', 'ft3'],
      ['游离甲状腺素', 'FT4', 'pmol/L', '12.00-22.00', 'ft4'],
      ['三碘甲状腺原氨酸', 'T3', 'nmol/L', '1.30-3.10', 't3'],
      ['甲状腺素', 'T4', 'nmol/L', '66.0-181.0', 't4'],
      ['促甲状腺激素', 'TSH', 'μIU/mL', '0.270-4.200', 'tsh'],
      ['甲状腺球蛋白抗体', 'TgAb', 'IU/mL', '<115.0', 'tgab'],
      ['甲状腺过氧化物酶抗体', 'TPOAb', 'IU/mL', '<34.0', 'tpoab'],
    ],
  },
  cityThyroid: {
    hospitalName: '云汀市中心医院',
    reportType: 'thyroid',
    specimenHint: 'serum',
    sectionNameRaw: '甲功三项+25羟维生素D',
    lines: [
      ['超敏促甲状腺激素', 'sTSH', 'mIU/L', '0.35～4.94', 'tsh'],
      ['游离T3', 'FT3', 'pg/mL', '1.71～3.71', 'ft3'],
      ['游离T4', 'FT4', 'ng/dL', '0.70～1.48', 'ft4'],
      ['25-羟维生素D', '25(OH)D', 'ng/mL', '≥20.0', 'vitamin_d'],
      ['糖化血红蛋白A1c', 'HbA1c', '%', '4.0～6.0', 'hba1c'],
    ],
  },
} satisfies Record<string, Panel>

// oxfmt-ignore
export const PAPERS: readonly Paper[] = [
  { id: 'a01', reportDate: '2017-02-21', panel: 'universityBlood', results: [
    '5.85', '66.1', '25.2', '6.2', '2.1', '0.5', '3.87', '1.47', '0.36', '0.12', '3.83', '124',
    '37.1', '96.8', '32.3', '333', '13.0', '198', '0.21', '10.5', '12.1',
  ] },
  { id: 'a02', reportDate: '2017-04-12', panel: 'universityChemistry', results: [
    '16', '20', '16', '60', '70.3', '44.1', '26.3', '1.68', '240', '9.1', '2.8', '6.3', '2.8',
    '4.77', '52', '125.7', '279', '0.84', '5.23', '4.37', '1.04', '1.39', '2.51', '3.97',
    '140.2', '103.9', '2.24', '177',
  ] },
  { id: 'a03', reportDate: '2017-04-12', panel: 'universityImmunity', results: [
    '11.07', '2.37', '0.97', '0.983', '0.182', '44', '193', '2.77', '52', '15.5', '5.0', '10.6',
    '65',
  ] },
  { id: 'a04', reportDate: '2018-03-05', panel: 'cityBlood', results: [
    '5.52', '27.47', '7.03', '62.40', '2.57', '0.53', '1.52', '0.39', '3.45', '0.14', '4.09',
    '127', '0.388', '94.9', '31.1', '328', '13.1', '195', '10.2', '0.20', '12.9',
  ] },
  { id: 'a05', reportDate: '2018-03-05', panel: 'cityChemistry', results: [
    '69.8', '43.8', '26.0', '1.7', '27', '25', '20', '61', '8.2', '3.5', '4.72', '55', '285',
    '4.63', '4.35', '1.17', '1.39', '2.42', '4.18', '139', '2.29', '5.6', '248', '178',
  ] },
  { id: 'a06', reportDate: '2018-03-05', panel: 'cityAntibodies', results: [
    '颗粒型 1:80', '阴性(-)', '弱阳性(±)', '阳性(+)', '阳性(+)', '阴性(-)', '阴性(-)', '阴性(-)',
  ] },
  { id: 'a07', reportDate: '2018-05-31', panel: 'cityImmunity', results: [
    '12.8', '2.42', '1.12', '103', '17.1', '2.8', '2.24', '8.1', '53.8', '68.5', '13.6',
  ] },
  { id: 'a08', reportDate: '2019-02-27', panel: 'universityBlood', results: [
    '8.06', '80.4', '14.5', '4.5', '0.3', '0.3', '6.48', '1.17', '0.36', '0.02', '3.79', '113',
    '34.4', '90.7', '29.9', '330', '13.4', '177', '0.20', '11.1', '11.6',
  ] },
  { id: 'a09', reportDate: '2019-04-23', panel: 'universityChemistry', results: [
    '17', '18', '19', '64', '58.1', '33.9', '24.2', '1.40', '194', '9.3', '2.9', '6.4', '2.6',
    '7.03', '68', '104.8', '354', '1.18', '5.68', '5.99', '2.10', '1.35', '3.69', '4.21',
    '139.6', '105.0', '2.06', '176',
  ] },
  { id: 'a10', reportDate: '2019-04-23', panel: 'universityImmunity', results: [
    '8.97', '2.41', '1.06', '0.698', '0.105', '27', '155', '3.38', '232', '75.5', '47.3',
    '10.1', '56',
  ] },
  { id: 'a11', reportDate: '2019-08-23', panel: 'universityAntibodies', results: [
    '阳性(++)', '1:320', '阳性(+)', '阴性', '阳性(+)', '阳性(++)', '阳性(++)', '阴性', '阴性', '阴性', '阴性', '阴性',
    '3.7', '4.2', '4.9',
  ] },
  { id: 'a12', reportDate: '2019-12-26', panel: 'universityBlood', results: [
    '6.44', '66.7', '24.4', '6.6', '2.0', '0.3', '4.30', '1.57', '0.43', '0.13', '4.08', '121',
    '36.3', '88.9', '29.5', '332', '13.1', '196', '0.21', '10.6', '11.4',
  ] },
  { id: 'a13', reportDate: '2020-04-07', panel: 'universityClotting', results: [
    '11.5', '0.99', '27.6', '2.97', '14.4', '0.39',
  ] },
  { id: 'a14', reportDate: '2020-06-27', panel: 'districtBlood', results: [
    '6.5', '69.7', '23.0', '5.6', '1.4', '0.4', '4.6', '1.5', '4.20', '126', '38.1', '90.6',
    '30.0', '331', '211', '8.4',
  ] },
  { id: 'a15', reportDate: '2021-10-15', panel: 'universityChemistry', results: [
    '15', '19', '16', '68', '72.0', '42.4', '29.5', '1.44', '223', '10.7', '3.3', '7.4', '2.7',
    '4.21', '54', '120.0', '257', '0.78', '5.10', '4.67', '1.29', '1.45', '2.64', '4.54',
    '139.2', '102.9', '2.24', '189',
  ] },
  { id: 'a16', reportDate: '2021-10-15', panel: 'universityImmunity', results: [
    '14.32', '2.35', '1.07', '0.826', '0.143', '34', '176', '6.06', '60', '43.5', '6.5', '9.4',
    '70',
  ] },
  { id: 'a17', reportDate: '2021-12-20', panel: 'universityThyroid', results: [
    '4.54', '16.03', '1.70', '107.9', '1.878', '14.3', '11.5',
  ] },
  { id: 'a18', reportDate: '2022-01-24', panel: 'cityBlood', results: [
    '6.22', '25.67', '6.07', '66.68', '1.23', '0.36', '1.60', '0.38', '4.14', '0.08', '4.16',
    '124', '0.368', '88.4', '29.8', '336', '13.3', '199', '11.1', '0.22', '12.4',
  ] },
  { id: 'b01', reportDate: '2022-01-24', panel: 'cityChemistry', results: [
    '71.8', '43.9', '27.9', '1.6', '19', '22', '16', '60', '9.8', '3.3', '5.32', '53', '262',
    '5.08', '4.72', '1.17', '1.40', '2.79', '4.39', '141', '2.27', '6.8', '217', '182',
  ] },
  { id: 'b02', reportDate: '2022-03-16', panel: 'universityBlood', results: [
    '6.28', '66.4', '25.6', '6.3', '1.3', '0.4', '4.17', '1.61', '0.40', '0.08', '4.18', '125',
    '37.8', '90.5', '29.9', '331', '12.7', '216', '0.22', '10.2', '11.9',
  ] },
  { id: 'b03', reportDate: '2022-08-17', panel: 'universityAntibodies', results: [
    '阳性(+)', '1:100', '阴性', '阴性', '阳性(+)', '阳性(++)', '阳性(++)', '阴性', '阴性', '阴性', '阴性', '阴性',
    '5.1', '3.0', '4.3',
  ] },
  { id: 'b04', reportDate: null, panel: 'cityThyroid', results: [
    '2.87', '3.00', '1.12', '28.0', '5.3',
  ] },
  { id: 'b05', reportDate: '2023-12-15', panel: 'cityImmunity', results: [
    '11.3', '2.38', '0.98', '101', '18.8', '1.9', '1.59', '9.1', '61.8', '64.1', '12.4',
  ] },
  { id: 'b06', reportDate: '2024-02-28', panel: 'cityAntibodies', results: [
    '颗粒型 1:80', '阴性(-)', '弱阳性(±)', '阳性(+)', '阳性(+)', '阴性(-)', '阴性(-)', '阴性(-)',
  ] },
  { id: 'b07', reportDate: '2024-05-21', panel: 'cityBlood', results: [
    '5.56', '29.17', '5.98', '62.52', '1.95', '0.38', '1.62', '0.33', '3.48', '0.11', '4.07',
    '122', '0.366', '90.0', '29.9', '332', '13.1', '196', '10.4', '0.20', '11.4',
  ] },
  { id: 'b08', reportDate: '2024-05-21', panel: 'cityChemistry', results: [
    '70.1', '43.8', '26.4', '1.7', '19', '22', '13', '62', '7.3', '3.0', '4.96', '54', '300',
    '5.26', '4.50', '1.17', '1.44', '2.52', '4.17', '141', '2.27', '5.0', '234', '183',
  ] },
  { id: 'b09', reportDate: '2024-12-09', panel: 'universityChemistry', results: [
    '17', '22', '16', '66', '64.8', '38.8', '26.0', '1.49', '235', '8.2', '2.5', '5.7', '3.4',
    '5.78', '60', '113.3', '320', '0.95', '5.35', '5.30', '1.28', '1.48', '3.24', '4.20',
    '139.8', '103.2', '2.21', '179',
  ] },
  { id: 'b10', reportDate: '2024-12-09', panel: 'universityImmunity', results: [
    '10.81', '2.48', '1.07', '0.817', '0.157', '36', '171', '3.20', '74', '39.5', '21.2', '8.8',
    '61',
  ] },
  { id: 'b11', reportDate: '2025-01-11', panel: 'districtBlood', results: [
    '9.1', '78.5', '16.2', '4.9', '0.2', '0.2', '7.1', '1.5', '4.06', '119', '36.5', '89.9',
    '29.4', '327', '211', '35.1',
  ] },
  { id: 'b12', reportDate: '2025-03-17', panel: 'universityBlood', results: [
    '5.89', '64.8', '27.1', '6.1', '1.6', '0.3', '3.82', '1.60', '0.36', '0.09', '4.10', '124',
    '37.6', '91.7', '30.3', '331', '12.9', '203', '0.21', '10.5', '13.6',
  ] },
]
