import type { Laboratory } from '@/dev-seed/ten-years/laboratories/laboratory'

// oxfmt-ignore
export const DISTRICT_HOSPITAL: Laboratory = {
  hospital: '禾屿区人民医院',
  department: '发热门诊',
  doctors: ['田小满', '冯砚'],
  stripGrades: ['Neg', '±', '+1', '+2', '+3'],
  blotGrades: ['阴性', '阳性'],
  titers: [],
  normalFlag: 'N',
  panels: {
    blood: {
      reportType: '血常规+CRP',
      specimen: 'blood',
      tests: [
        ['wbc', '白细胞总数', 'WBC', '10*9/L', '3.5--9.5', 1],
        ['neutrophil_pct', '中性粒细胞百分率', 'NEU%', '%', '40--75', 1],
        ['lymphocyte_pct', '淋巴细胞百分率', 'LYM%', '%', '20--50', 1],
        ['monocyte_percentage', '单核细胞百分率', 'MON%', '%', '3--10', 1],
        ['eosinophil_percentage', '嗜酸性粒细胞百分率', 'EOS%', '%', '0.4--8', 1],
        ['basophil_percentage', '嗜碱性粒细胞百分率', 'BAS%', '%', '0--1', 1],
        ['neutrophil_count', '中性粒细胞数', 'NEU#', '10*9/L', '1.8--6.3', 1],
        ['lymphocyte_count', '淋巴细胞数', 'LYM#', '10*9/L', '1.1--3.2', 1],
        ['rbc_blood', '红细胞总数', 'RBC', '10*12/L', '3.8--5.1', 2],
        ['hgb', '血色素', 'Hb', 'g/L', '115--150', 0],
        ['hematocrit', '红细胞压积', 'HCT', '%', '35--45', 1],
        ['mean_corpuscular_volume', '平均红细胞容积', 'MCV', 'fL', '82--100', 1],
        ['mean_corpuscular_hemoglobin', '平均血红蛋白量', 'MCH', 'pg', '27--34', 1],
        ['mean_corpuscular_hemoglobin_concentration', '平均血红蛋白浓度', 'MCHC', 'g/L', '316--354', 0],
        ['plt', '血小板总数', 'PLT', '10*9/L', '125--350', 0],
        ['crp', '全血C反应蛋白', 'CRP', 'mg/L', '0--10', 1, { least: 0.8 }],
      ],
    },
    urine: {
      reportType: '尿常规',
      specimen: 'urine',
      tests: [
        ['urine_leukocyte_esterase', '白细胞酯酶', 'LEU', null, 'Neg', 'strip'],
        ['urine_nitrite', '亚硝酸盐', 'NIT', null, 'Neg', 'strip'],
        ['urine_urobilinogen', '尿胆原', 'URO', null, 'Neg', 'strip'],
        ['urine_protein_qualitative', '蛋白质', 'PRO', null, 'Neg', 'strip'],
        ['urine_ph', 'pH值', 'pH', null, '5.0--8.0', 1],
        ['urine_occult_blood', '潜血', 'BLD', null, 'Neg', 'strip'],
        ['urine_specific_gravity', '比重', 'SG', null, '1.010--1.025', 3],
        ['urine_ketones', '酮体', 'KET', null, 'Neg', 'strip'],
        ['urine_bilirubin', '胆红素', 'BIL', null, 'Neg', 'strip'],
        ['urine_glucose', '葡萄糖', 'GLU', null, 'Neg', 'strip'],
      ],
    },
  },
}
