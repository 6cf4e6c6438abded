import type { TemplateTexts } from '@/education/education-entry'

/** Complement, inflammation, kidney function and urine. */
export const ACTIVITY_RENAL_URINE_TEXTS: TemplateTexts = {
  crp: {
    measures: '血液中 C 反应蛋白的浓度',
    note: '它能提示身体某处有炎症，但说不出位置和原因。',
    related: ['hs_crp', 'esr'],
  },
  hs_crp: {
    measures: '血液中低浓度的 C 反应蛋白',
    note: '它能显示很轻微的炎症水平，多用于心血管风险评估。',
    how: '与以前的超敏 C 反应蛋白相比，不与普通 C 反应蛋白混用，并留意有没有感染。',
    related: ['crp'],
  },
  esr: {
    measures: '红细胞在一小时内下沉的距离',
    note: '它能间接提示炎症，变化比 C 反应蛋白缓慢。',
    related: ['crp', 'hgb'],
  },
  ferritin: {
    measures: '血液中铁蛋白的浓度',
    note: '它能反映铁的储备，有炎症时会偏高而掩盖缺铁。',
    related: ['serum_iron', 'transferrin_saturation', 'crp'],
  },
  rf: { measures: '血液中类风湿因子的浓度', note: '它能补充免疫背景，阳性不等于类风湿关节炎。' },
  aso: {
    measures: '血液中抗链球菌溶血素 O 的浓度',
    note: '它能提示近期接触过链球菌，不反映狼疮本身。',
  },
  c3: {
    measures: '血液中补体 C3 的含量',
    note: '它能显示补体有没有被消耗，需要留意的是偏低。',
    related: ['c4', 'ch50', 'anti_dsdna_quantitative'],
  },
  c4: {
    measures: '血液中补体 C4 的含量',
    note: '它能与 C3 一起显示补体的消耗，有些人天生偏低。',
    related: ['c3', 'ch50', 'anti_dsdna_quantitative'],
  },
  ch50: {
    measures: '整条补体反应链的活性',
    note: '它能说明补体整体是否起作用，不能指出缺哪一种。',
    how: '总补体活性只与同一实验室、同一方法的旧结果比较，并和同一天的 C3、C4 对照。',
    related: ['c3', 'c4'],
  },
  complement_c1q: {
    measures: '血液中补体 C1q 的含量',
    note: '它能补充 C3 和 C4 的信息，与抗 C1q 抗体不同。',
    related: ['c3', 'c4', 'anti_c1q_antibody'],
  },
  creatinine: {
    measures: '血液中肌酐的浓度',
    note: '它能反映肾脏排出废物的能力，也受肌肉多少影响。',
    related: ['egfr', 'cystatin_c', 'upcr'],
  },
  egfr: {
    measures: '由肌酐、年龄和性别算出的肾脏过滤能力',
    note: '它能显示肾功能的大致水平，偏低时需要留意。',
    related: ['creatinine', 'cystatin_c'],
  },
  bun: {
    measures: '血液中尿素氮的浓度',
    note: '它能辅助了解肾功能，也随蛋白质摄入和饮水变化。',
    related: ['creatinine', 'egfr'],
  },
  uric_acid: {
    measures: '血液中尿酸的浓度',
    note: '它能反映嘌呤代谢和肾脏排泄，偏高不等于有痛风。',
    related: ['creatinine'],
  },
  cystatin_c: {
    measures: '血液中胱抑素 C 的浓度',
    note: '它能提供不受肌肉影响的肾功能线索。',
    related: ['creatinine', 'egfr'],
  },
  beta2_microglobulin_serum: {
    measures: '血液中 β2-微球蛋白的浓度',
    note: '它能补充肾脏滤过的信息，炎症时也会升高。',
    related: ['creatinine', 'egfr'],
  },
  urine_protein_qualitative: {
    measures: '试纸对尿里蛋白的颜色反应',
    note: '它能粗略提示有没有蛋白，尿液浓淡会影响判断。',
    related: ['upcr', 'urine_protein_24h'],
  },
  urine_leukocyte_esterase: {
    measures: '试纸对尿里白细胞中一种酶的反应',
    note: '它能提示尿里可能有白细胞，阳性不等于已经感染。',
  },
  upcr: {
    measures: '同一份尿里蛋白与肌酐的比值',
    note: '它能估计肾脏漏出多少蛋白，并抵消尿液的浓淡。',
    related: ['urine_protein_24h', 'urine_creatinine'],
  },
  urine_protein_quantitative: {
    measures: '一次尿样里蛋白的浓度',
    note: '它能提示尿里有多少蛋白，喝水多少会改变这个数字。',
    how: '只与同样留法的尿蛋白浓度比较，不要和 24 小时总量或蛋白/肌酐比值连成一条线。',
    related: ['upcr', 'urine_protein_24h', 'urine_creatinine'],
  },
  urine_protein_24h: {
    measures: '一整天的尿液里蛋白的总量',
    note: '它能显示一天漏出多少蛋白，前提是收集完整。',
    how: '比较两次 24 小时尿蛋白之前，先确认都收集了完整的一天，并且用的是同一种单位。',
    related: ['upcr'],
  },
  urine_micro_albumin: {
    measures: '尿里少量白蛋白的浓度',
    note: '它能发现早期的少量渗漏，会随尿液的浓淡变化。',
    related: ['uacr', 'urine_creatinine'],
  },
  uacr: {
    measures: '同一份尿里白蛋白与肌酐的比值',
    note: '它能显示早期的少量渗漏，通常需要重复确认。',
    related: ['urine_micro_albumin', 'urine_creatinine'],
  },
  urine_creatinine: {
    measures: '尿里肌酐的浓度',
    note: '它能说明这份尿的浓淡，用来校正其他尿液项目。',
    related: ['upcr', 'uacr'],
  },
  rbc_urine: {
    measures: '尿沉渣里红细胞的数量',
    note: '它能提示泌尿系统某处有出血，说不出具体位置。',
    related: ['urine_occult_blood', 'rbc_cast', 'upcr'],
  },
  wbc_urine: {
    measures: '尿沉渣里白细胞的数量',
    note: '它能提示泌尿系感染，混入分泌物时也会偏多。',
    related: ['urine_nitrite', 'urine_bacteria'],
  },
  urine_specific_gravity: {
    measures: '尿液的浓淡程度',
    note: '它能帮助解读同一份尿里的其他项目。',
  },
  urine_ph: {
    measures: '尿液的酸碱程度',
    note: '它能反映近期饮食对尿液的影响，不代表身体的酸碱。',
  },
  urine_color: { measures: '对尿液颜色的描述', note: '它能记录外观的变化，食物和药物也会染色。' },
  urine_clarity: {
    measures: '对尿液清澈或浑浊的描述',
    note: '它能记录外观，浑浊的原因要看同一份尿的其他项目。',
  },
  urine_glucose: {
    measures: '试纸对尿里葡萄糖的反应',
    note: '它能提示血糖可能偏高，不足以判断糖尿病。',
  },
  urine_ketones: {
    measures: '试纸对尿里酮体的反应',
    note: '它能提示身体正在分解脂肪，节食时也会出现。',
  },
  urine_bilirubin: {
    measures: '试纸对尿里胆红素的反应',
    note: '它能提示肝脏或胆道的变化，正常时查不到。',
  },
  urine_urobilinogen: {
    measures: '试纸对尿里尿胆原的反应',
    note: '它能补充肝胆的线索，少量出现是正常的。',
  },
  urine_nitrite: {
    measures: '试纸对细菌产生的亚硝酸盐的反应',
    note: '它能提示某些细菌存在，阴性时仍可能有感染。',
    related: ['wbc_urine', 'urine_bacteria'],
  },
  urine_casts: {
    measures: '在肾小管里成形、随尿排出的管型',
    note: '它能为肾脏检查提供线索，意义取决于管型的种类。',
    related: ['rbc_cast'],
  },
  rbc_cast: {
    measures: '由红细胞在肾小管里形成的管型',
    note: '它能提示出血来自肾脏，需要和尿蛋白一起看。',
    related: ['rbc_urine', 'upcr'],
  },
  urine_occult_blood: {
    measures: '试纸对尿里血色素的反应',
    note: '它能提示肉眼看不见的血，需要用红细胞计数核对。',
    related: ['rbc_urine'],
  },
  urine_bacteria: {
    measures: '尿沉渣里细菌的数量',
    note: '它能提示感染的可能，取样不清洁时也会偏多。',
    related: ['wbc_urine', 'urine_nitrite'],
  },
}
