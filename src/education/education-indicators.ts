/*
 * Turns a compact table of lab values, grouped under categories, into one flat list of indicator
 * objects. Each group names its category once, and the flattening at the end copies that name into
 * every row of the group while it gives the row's positions their field names. A category may head
 * several groups, as `complete_blood_count` and `autoantibody` do, so the members of one category
 * don't all stand together in the result. The list is built once when the module loads and follows
 * the table from top to bottom; no step sorts it, merges groups or looks for a key that occurs
 * twice.
 */
import type { EducationIndicator } from '@/education/education-entry'

/**
 * One lab value by position, without its category, which comes from the group around it. Under
 * `inflammation`, the row `['crp', 'C反应蛋白', 'numeric', 'serum', 'mg/L']` becomes an object with
 * key `crp`, category `inflammation` and unit `mg/L`. Key and name are both plain strings, so the
 * compiler doesn't notice when they are swapped, while a wrong value type or specimen fails to
 * compile. A null specimen marks a value not measured in a sample, as blood pressure; a null unit
 * stands for qualitative results and for numbers without one, such as pH or a ratio.
 */
type Row = [
  key: string,
  name: string,
  valueType: EducationIndicator['valueType'],
  specimen: EducationIndicator['specimen'],
  unit: string | null,
]

// Some units have the micro sign µ and some the Greek letter μ, as the indicator catalogue has them.
// The order decides which related indicators an explanation names.
// oxfmt-ignore
const FAMILIES: [category: string, rows: Row[]][] = [
  ['inflammation', [
    ['crp', 'C反应蛋白', 'numeric', 'serum', 'mg/L'],
    ['hs_crp', '超敏C反应蛋白', 'numeric', 'serum', 'mg/L'],
    ['esr', '红细胞沉降率', 'numeric', 'blood', 'mm/h'],
    ['ferritin', '铁蛋白', 'numeric', 'serum', 'ng/mL'],
  ]],
  ['complement', [
    ['c3', '补体C3', 'numeric', 'serum', 'g/L'],
    ['c4', '补体C4', 'numeric', 'serum', 'g/L'],
    ['ch50', '总补体溶血活性', 'numeric', 'serum', 'U/mL'],
  ]],
  ['autoantibody', [
    ['ana', '抗核抗体', 'titer', 'serum', null],
    ['anti_dsdna_qualitative', '抗双链DNA抗体（定性）', 'qualitative', 'serum', null],
    ['anti_dsdna_quantitative', '抗双链DNA抗体（定量）', 'numeric', 'serum', 'IU/mL'],
    ['anti_sm', '抗Sm抗体', 'qualitative', 'serum', null],
    ['anti_ssa', '抗SSA抗体', 'qualitative', 'serum', null],
    ['anti_ssb', '抗SSB抗体', 'qualitative', 'serum', null],
    ['anti_cardiolipin_igg', '抗心磷脂抗体IgG', 'numeric', 'serum', 'GPL'],
    ['anti_beta2gp1', '抗β2糖蛋白1抗体', 'qualitative', 'serum', null],
  ]],
  ['complete_blood_count', [
    ['wbc', '白细胞计数', 'numeric', 'blood', '10^9/L'],
    ['rbc_blood', '红细胞计数（血）', 'numeric', 'blood', '10^12/L'],
    ['hgb', '血红蛋白', 'numeric', 'blood', 'g/L'],
    ['plt', '血小板计数', 'numeric', 'blood', '10^9/L'],
    ['neutrophil_pct', '中性粒细胞百分比', 'numeric', 'blood', '%'],
    ['lymphocyte_pct', '淋巴细胞百分比', 'numeric', 'blood', '%'],
  ]],
  ['renal_function', [
    ['creatinine', '肌酐', 'numeric', 'serum', 'µmol/L'],
    ['egfr', '估算肾小球滤过率', 'numeric', 'serum', 'mL/min/1.73m²'],
    ['bun', '尿素氮', 'numeric', 'serum', 'mmol/L'],
    ['uric_acid', '尿酸', 'numeric', 'serum', 'µmol/L'],
  ]],
  ['urinalysis', [
    ['urine_protein_qualitative', '尿蛋白（定性）', 'qualitative', 'urine', null],
    ['rbc_urine', '尿红细胞', 'numeric', 'urine', '/µL'],
    ['wbc_urine', '尿白细胞', 'numeric', 'urine', '/µL'],
    ['urine_specific_gravity', '尿比重', 'numeric', 'urine', null],
  ]],
  ['urine_protein_quantification', [
    ['upcr', '尿蛋白/肌酐比值', 'numeric', 'urine', 'mg/mmol'],
    ['urine_protein_quantitative', '尿蛋白定量', 'numeric', 'urine', 'mg/L'],
    ['urine_protein_24h', '24小时尿蛋白定量', 'numeric', 'urine', 'mg/24h'],
  ]],
  ['liver_function', [
    ['alt', '丙氨酸氨基转移酶', 'numeric', 'serum', 'U/L'],
    ['ast', '天门冬氨酸氨基转移酶', 'numeric', 'serum', 'U/L'],
    ['albumin', '白蛋白', 'numeric', 'serum', 'g/L'],
    ['total_bilirubin', '总胆红素', 'numeric', 'serum', 'µmol/L'],
  ]],
  ['electrolyte_metabolic', [
    ['sodium', '钠', 'numeric', 'serum', 'mmol/L'],
    ['potassium', '钾', 'numeric', 'serum', 'mmol/L'],
    ['glucose', '血糖', 'numeric', 'serum', 'mmol/L'],
  ]],
  ['complete_blood_count', [
    ['neutrophil_count', '中性粒细胞计数', 'numeric', 'blood', '10^9/L'],
    ['lymphocyte_count', '淋巴细胞计数', 'numeric', 'blood', '10^9/L'],
    ['monocyte_count', '单核细胞计数', 'numeric', 'blood', '10^9/L'],
    ['monocyte_percentage', '单核细胞百分比', 'numeric', 'blood', '%'],
    ['eosinophil_count', '嗜酸性粒细胞计数', 'numeric', 'blood', '10^9/L'],
    ['eosinophil_percentage', '嗜酸性粒细胞百分比', 'numeric', 'blood', '%'],
    ['basophil_count', '嗜碱性粒细胞计数', 'numeric', 'blood', '10^9/L'],
    ['basophil_percentage', '嗜碱性粒细胞百分比', 'numeric', 'blood', '%'],
    ['hematocrit', '红细胞压积', 'numeric', 'blood', '%'],
    ['mean_corpuscular_volume', '平均红细胞体积', 'numeric', 'blood', 'fL'],
    ['mean_corpuscular_hemoglobin', '平均红细胞血红蛋白量', 'numeric', 'blood', 'pg'],
    ['mean_corpuscular_hemoglobin_concentration', '平均红细胞血红蛋白浓度', 'numeric', 'blood', 'g/L'],
    ['red_cell_distribution_width', '红细胞分布宽度', 'numeric', 'blood', '%'],
    ['platelet_crit', '血小板压积', 'numeric', 'blood', '%'],
    ['mean_platelet_volume', '平均血小板体积', 'numeric', 'blood', 'fL'],
    ['platelet_distribution_width', '血小板分布宽度', 'numeric', 'blood', '%'],
    ['platelet_large_cell_ratio', '大型血小板比率', 'numeric', 'blood', '%'],
  ]],
  ['urinalysis', [
    ['urine_color', '尿液颜色', 'qualitative', 'urine', null],
    ['urine_clarity', '尿液透明度', 'qualitative', 'urine', null],
    ['urine_leukocyte_esterase', '尿白细胞酯酶', 'qualitative', 'urine', null],
    ['urine_ph', '尿pH', 'numeric', 'urine', null],
    ['urine_glucose', '尿葡萄糖', 'qualitative', 'urine', null],
    ['urine_ketones', '尿酮体', 'qualitative', 'urine', null],
    ['urine_bilirubin', '尿胆红素', 'qualitative', 'urine', null],
    ['urine_urobilinogen', '尿胆原', 'qualitative', 'urine', null],
    ['urine_nitrite', '尿亚硝酸盐', 'qualitative', 'urine', null],
    ['urine_casts', '尿管型', 'qualitative', 'urine', null],
  ]],
  ['complete_blood_count', [
    ['cd4_count', 'CD4+ T淋巴细胞计数', 'numeric', 'blood', 'cells/µL'],
    ['cd8_count', 'CD8+ T淋巴细胞计数', 'numeric', 'blood', 'cells/µL'],
    ['cd4_cd8_ratio', 'CD4/CD8 比值', 'numeric', 'blood', null],
  ]],
  ['autoantibody', [
    ['anti_c1q_antibody', '抗C1q抗体', 'numeric', 'serum', 'U/mL'],
    ['ana_titer', '抗核抗体滴度', 'numeric', 'serum', null],
    ['anti_nucleosome_antibody', '抗核小体抗体', 'numeric', 'serum', 'U/mL'],
    ['anti_histone_antibody', '抗组蛋白抗体', 'numeric', 'serum', 'U/mL'],
    ['anti_cardiolipin_igm', '抗心磷脂抗体IgM', 'numeric', 'serum', 'MPL'],
    ['lupus_anticoagulant', '狼疮抗凝物', 'qualitative', 'plasma', null],
    ['ama_m2', '抗线粒体M2亚型抗体', 'numeric', 'serum', 'U/mL'],
    ['anti_pla2r', '抗磷脂酶A2受体抗体', 'numeric', 'serum', 'RU/mL'],
    ['direct_coombs', '直接抗人球蛋白试验', 'qualitative', 'blood', null],
    ['anti_beta2gp1_igg', '抗β2糖蛋白1抗体IgG', 'numeric', 'serum', 'U/mL'],
    ['anti_beta2gp1_igm', '抗β2糖蛋白1抗体IgM', 'numeric', 'serum', 'U/mL'],
  ]],
  ['coagulation', [
    ['pt', '凝血酶原时间', 'numeric', 'plasma', 's'],
    ['pt_inr', '国际标准化比值', 'numeric', 'plasma', null],
    ['aptt', '活化部分凝血活酶时间', 'numeric', 'plasma', 's'],
    ['fibrinogen', '纤维蛋白原', 'numeric', 'plasma', 'g/L'],
    ['thrombin_time', '凝血酶时间', 'numeric', 'plasma', 's'],
    ['d_dimer', 'D-二聚体', 'numeric', 'plasma', 'mg/L FEU'],
  ]],
  ['electrolyte_metabolic', [
    ['hba1c', '糖化血红蛋白', 'numeric', 'blood', '%'],
  ]],
  ['immunoglobulin', [
    ['igg', '免疫球蛋白G', 'numeric', 'serum', 'g/L'],
    ['iga', '免疫球蛋白A', 'numeric', 'serum', 'g/L'],
    ['igm', '免疫球蛋白M', 'numeric', 'serum', 'g/L'],
    ['ige', '免疫球蛋白E', 'numeric', 'serum', 'IU/mL'],
  ]],
  ['urinalysis', [
    ['urine_occult_blood', '尿隐血', 'qualitative', 'urine', null],
  ]],
  ['autoantibody', [
    ['anti_rnp', '抗U1-RNP抗体', 'qualitative', 'serum', null],
  ]],
  ['complement', [
    ['complement_c1q', '补体C1q', 'numeric', 'serum', 'mg/L'],
  ]],
  ['urine_protein_quantification', [
    ['urine_micro_albumin', '尿微量白蛋白', 'numeric', 'urine', 'mg/L'],
  ]],
  ['autoantibody', [
    ['anti_cardiolipin_iga', '抗心磷脂抗体IgA', 'numeric', 'serum', 'U/mL'],
    ['ro52', '抗Ro-52抗体', 'qualitative', 'serum', null],
    ['anti_ribosomal_p', '核糖体P蛋白抗体', 'qualitative', 'serum', null],
  ]],
  ['thyroid', [
    ['tsh', '促甲状腺素', 'numeric', 'serum', 'mIU/L'],
    ['ft4', '游离甲状腺素', 'numeric', 'serum', 'pmol/L'],
    ['ft3', '游离三碘甲状腺素', 'numeric', 'serum', 'pmol/L'],
    ['t4', '甲状腺素', 'numeric', 'serum', 'nmol/L'],
    ['t3', '三碘甲状腺素', 'numeric', 'serum', 'nmol/L'],
    ['tgab', '甲状腺球蛋白抗体', 'numeric', 'serum', 'IU/mL'],
    ['tpoab', '甲状腺过氧化物酶抗体', 'numeric', 'serum', 'IU/mL'],
  ]],
  ['complete_blood_count', [
    ['reticulocyte_pct', '网织红细胞百分比', 'numeric', 'blood', '%'],
    ['reticulocyte_count', '网织红细胞绝对值', 'numeric', 'blood', '×10⁹/L'],
    ['nucleated_rbc_pct', '有核红细胞百分比', 'numeric', 'blood', '%'],
    ['nucleated_rbc_count', '有核红细胞绝对值', 'numeric', 'blood', '×10⁹/L'],
  ]],
  ['renal_function', [
    ['cystatin_c', '胱抑素C', 'numeric', 'serum', 'mg/L'],
    ['beta2_microglobulin_serum', 'β2-微球蛋白', 'numeric', 'serum', 'mg/L'],
  ]],
  ['urinalysis', [
    ['rbc_cast', '红细胞管型', 'qualitative', 'urine', null],
  ]],
  ['liver_function', [
    ['total_protein', '总蛋白', 'numeric', 'serum', 'g/L'],
    ['globulin', '球蛋白', 'numeric', 'serum', 'g/L'],
    ['ag_ratio', '白球比', 'numeric', 'serum', null],
    ['prealbumin', '前白蛋白', 'numeric', 'serum', 'mg/L'],
    ['alp', '碱性磷酸酶', 'numeric', 'serum', 'U/L'],
    ['ggt', 'γ-谷氨酰转肽酶', 'numeric', 'serum', 'U/L'],
    ['direct_bilirubin', '直接胆红素', 'numeric', 'serum', 'μmol/L'],
    ['indirect_bilirubin', '间接胆红素', 'numeric', 'serum', 'μmol/L'],
    ['ldh', '乳酸脱氢酶', 'numeric', 'serum', 'U/L'],
    ['ck', '肌酸激酶', 'numeric', 'serum', 'U/L'],
  ]],
  ['electrolyte_metabolic', [
    ['calcium', '钙', 'numeric', 'serum', 'mmol/L'],
    ['phosphorus', '磷', 'numeric', 'serum', 'mmol/L'],
    ['magnesium', '镁', 'numeric', 'serum', 'mmol/L'],
    ['chloride', '氯', 'numeric', 'serum', 'mmol/L'],
    ['vitamin_d', '25-羟基维生素D', 'numeric', 'serum', 'nmol/L'],
    ['homocysteine', '同型半胱氨酸', 'numeric', 'serum', 'μmol/L'],
  ]],
  ['lipid', [
    ['triglycerides', '甘油三酯', 'numeric', 'serum', 'mmol/L'],
    ['total_cholesterol', '总胆固醇', 'numeric', 'serum', 'mmol/L'],
    ['hdl', '高密度脂蛋白胆固醇', 'numeric', 'serum', 'mmol/L'],
    ['ldl', '低密度脂蛋白胆固醇', 'numeric', 'serum', 'mmol/L'],
  ]],
  ['vital_signs', [
    ['sbp', '收缩压', 'numeric', null, 'mmHg'],
    ['dbp', '舒张压', 'numeric', null, 'mmHg'],
  ]],
  ['inflammation', [
    ['rf', '类风湿因子', 'numeric', 'serum', 'IU/mL'],
    ['aso', '抗链球菌溶血素O', 'numeric', 'serum', 'IU/mL'],
  ]],
  ['autoantibody', [
    ['mpo_anca', 'MPO-ANCA', 'numeric', 'serum', 'U/mL'],
    ['pr3_anca', 'PR3-ANCA', 'numeric', 'serum', 'U/mL'],
    ['anti_jo1', '抗Jo-1抗体', 'qualitative', 'serum', null],
    ['anti_scl70', '抗Scl-70抗体', 'qualitative', 'serum', null],
    ['anti_pm_scl', '抗PM-Scl抗体', 'qualitative', 'serum', null],
    ['anti_centromere_b', '抗着丝点蛋白B抗体', 'qualitative', 'serum', null],
  ]],
  ['urine_protein_quantification', [
    ['uacr', '尿微量白蛋白/肌酐比', 'numeric', 'urine', 'mg/g'],
    ['urine_creatinine', '尿肌酐', 'numeric', 'urine', 'mmol/L'],
  ]],
  ['urinalysis', [
    ['urine_bacteria', '细菌计数', 'numeric', 'urine', '/μL'],
  ]],
  ['immunoglobulin', [
    ['igg1', '免疫球蛋白G1', 'numeric', 'serum', 'g/L'],
    ['igg2', '免疫球蛋白G2', 'numeric', 'serum', 'g/L'],
    ['igg3', '免疫球蛋白G3', 'numeric', 'serum', 'g/L'],
    ['igg4', '免疫球蛋白G4', 'numeric', 'serum', 'g/L'],
  ]],
  ['complete_blood_count', [
    ['cd3_count', 'CD3+ T细胞绝对计数', 'numeric', 'blood', 'cells/µL'],
    ['cd3_percentage', 'CD3+ T细胞百分比', 'numeric', 'blood', '%'],
    ['cd4_percentage', 'CD4+ T细胞百分比', 'numeric', 'blood', '%'],
    ['cd8_percentage', 'CD8+ T细胞百分比', 'numeric', 'blood', '%'],
    ['cd19_count', 'CD19+ B细胞绝对计数', 'numeric', 'blood', 'cells/µL'],
    ['cd19_percentage', 'CD19+ B细胞百分比', 'numeric', 'blood', '%'],
    ['nk_cell_count', 'NK细胞绝对计数', 'numeric', 'blood', 'cells/µL'],
    ['nk_cell_percentage', 'NK细胞百分比', 'numeric', 'blood', '%'],
  ]],
  ['autoantibody', [
    ['anti_ro60', '抗Ro60抗体', 'qualitative', 'serum', null],
    ['anti_sm_rnp', '抗Sm/RNP抗体', 'qualitative', 'serum', null],
  ]],
  ['complete_blood_count', [
    ['haptoglobin', '结合珠蛋白', 'numeric', 'serum', 'g/L'],
  ]],
  ['electrolyte_metabolic', [
    ['serum_iron', '血清铁', 'numeric', 'serum', 'µmol/L'],
    ['transferrin', '转铁蛋白', 'numeric', 'serum', 'g/L'],
    ['tibc', '总铁结合力', 'numeric', 'serum', 'µmol/L'],
    ['uibc', '未饱和铁结合力', 'numeric', 'serum', 'µmol/L'],
    ['transferrin_saturation', '转铁蛋白饱和度', 'numeric', 'serum', '%'],
    ['vitamin_b12', '维生素B12', 'numeric', 'serum', 'pmol/L'],
    ['serum_folate', '血清叶酸', 'numeric', 'serum', 'nmol/L'],
  ]],
]

/** All lab values that the app explains, under the names it gives them in these texts. */
export const EDUCATION_INDICATORS: readonly EducationIndicator[] = FAMILIES.flatMap(
  ([category, rows]) =>
    rows.map(([key, name, valueType, specimen, unit]) => ({
      key,
      name,
      category,
      valueType,
      specimen,
      unit,
    })),
)
