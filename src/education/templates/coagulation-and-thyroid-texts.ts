import type { TemplateTexts } from '@/education/education-entry'

/** Clotting. */
export const COAGULATION_TEMPLATE_TEXTS: TemplateTexts = {
  pt: {
    measures: '血样凝固所需的时间，主要反映与维生素 K 有关的凝血因子',
    note: '它延长时，可能与华法林、缺少维生素 K 或肝脏有关；比较时以国际标准化比值为准。',
    related: ['pt_inr'],
  },
  pt_inr: {
    measures: '把凝血酶原时间换算成各实验室可比的数字',
    note: '它主要用于监测华法林，目标范围由医生给出。',
    related: ['pt'],
  },
  aptt: {
    measures: '血样经另一条途径凝固所需的时间',
    note: '它延长时，可能与狼疮抗凝物或肝素有关，不一定容易出血。',
    related: ['lupus_anticoagulant'],
  },
  fibrinogen: { measures: '血液中纤维蛋白原的浓度', note: '它是形成血块的原料，炎症时也会升高。' },
  thrombin_time: {
    measures: '血样中纤维蛋白原变成血块所需的时间',
    note: '它延长时，常与肝素或纤维蛋白原不足有关。',
    related: ['fibrinogen'],
  },
  d_dimer: {
    measures: '血块溶解后留下的碎片的浓度',
    note: '它偏高不等于有血栓，感染和手术后也会升高。',
  },
}

/** Thyroid. */
export const THYROID_TEMPLATE_TEXTS: TemplateTexts = {
  tsh: {
    measures: '大脑催促甲状腺工作的促甲状腺素的浓度',
    note: '它与甲状腺激素方向相反：激素太少时，它反而升高。',
    related: ['ft4', 'ft3'],
  },
  ft4: {
    measures: '血液中没有与蛋白结合、可以直接起作用的甲状腺素的浓度',
    note: '它偏低提示甲状腺激素可能不足，偏高提示可能过多；急性疾病和生物素也会改变它，要和 TSH 一起看。',
    related: ['tsh', 'ft3'],
  },
  ft3: {
    measures: '血液中没有与蛋白结合的三碘甲状腺素的浓度',
    note: '它是作用最强的甲状腺激素，生其他病时也会暂时降低。',
    related: ['tsh', 'ft4'],
  },
  t4: {
    measures: '血液中甲状腺素的总浓度，包括与蛋白结合的部分',
    note: '它在怀孕或使用雌激素时会随结合蛋白升高，不代表甲状腺功能亢进。',
    related: ['ft4', 'tsh'],
  },
  t3: {
    measures: '血液中三碘甲状腺素的总浓度，包括与蛋白结合的部分',
    note: '它也随结合蛋白变化，判断时更看重游离的部分。',
    related: ['ft3', 'tsh'],
  },
  tgab: {
    measures: '针对甲状腺球蛋白的抗体的浓度',
    note: '它说明免疫系统认出了甲状腺，功能正常的人也常有。',
    related: ['tpoab', 'tsh'],
  },
  tpoab: {
    measures: '针对甲状腺过氧化物酶的抗体的浓度',
    note: '它说明免疫系统认出了甲状腺，功能要看 TSH。',
    related: ['tgab', 'tsh'],
  },
}
