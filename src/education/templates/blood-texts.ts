import type { TemplateTexts } from '@/education/education-entry'

/** Blood count and lymphocytes, without what is made from the name of the cells. */
export const BLOOD_TEMPLATE_TEXTS: TemplateTexts = {
  hgb: {
    measures: '血液中血红蛋白的浓度',
    note: '它能说明有没有贫血，原因要靠其他项目寻找。',
    related: ['rbc_blood', 'hematocrit', 'mean_corpuscular_volume', 'ferritin'],
  },
  hematocrit: {
    measures: '红细胞在血液体积中所占的比例',
    note: '它通常与血红蛋白同向变化，脱水时会偏高。',
    related: ['hgb', 'rbc_blood'],
  },
  mean_corpuscular_volume: {
    measures: '红细胞的平均体积 MCV',
    note: '它能提示贫血的方向，缺铁时细胞偏小。',
    related: ['hgb', 'mean_corpuscular_hemoglobin', 'red_cell_distribution_width'],
  },
  mean_corpuscular_hemoglobin: {
    measures: '每个红细胞平均含有的血红蛋白量 MCH',
    note: '它支持 MCV 给出的线索。',
    related: ['hgb', 'mean_corpuscular_volume'],
  },
  mean_corpuscular_hemoglobin_concentration: {
    measures: '红细胞内血红蛋白的平均浓度 MCHC',
    note: '它偏高时，常要先核对血样有没有问题。',
    related: ['hgb', 'mean_corpuscular_volume'],
  },
  red_cell_distribution_width: {
    measures: '红细胞大小的参差程度 RDW',
    note: '它升高时，提示红细胞大小不一，可能缺铁、B12 或叶酸。',
    related: ['mean_corpuscular_volume', 'ferritin', 'vitamin_b12', 'serum_folate'],
  },
  platelet_crit: {
    measures: '血小板在血液体积中所占的比例',
    note: '它由血小板的数量和大小共同决定，主要跟着数量变化。',
    related: ['plt', 'mean_platelet_volume'],
  },
  mean_platelet_volume: {
    measures: '血小板的平均体积 MPV',
    note: '它偏大时，可能是新生的血小板较多。',
    related: ['plt'],
  },
  platelet_distribution_width: {
    measures: '血小板大小的参差程度 PDW',
    note: '它升高时，说明大小不一的血小板较多，要与血小板计数一起看。',
    related: ['plt', 'mean_platelet_volume'],
  },
  platelet_large_cell_ratio: {
    measures: '体积较大的血小板所占的比例',
    note: '它升高时，可能是年轻的血小板较多；单独看没有结论。',
    related: ['plt', 'mean_platelet_volume'],
  },
  nucleated_rbc_pct: {
    measures: '每数 100 个白细胞时见到的有核红细胞个数，它们是仍带细胞核的幼稚红细胞',
    note: '有核红细胞不是白细胞，所以这不是它在白细胞里的占比；正常成年人几乎查不到。',
    how: '白细胞总数变化时，这个数字也会变，应结合有核红细胞计数和白细胞总数查看。',
    related: ['wbc', 'nucleated_rbc_count'],
  },
  cd3_count: {
    measures: '血液中全部 T 细胞的绝对数量',
    note: '它是 CD4+ 和 CD8+ T 细胞的总体背景，糖皮质激素会让它减少。',
    related: ['cd3_percentage', 'cd4_count', 'cd8_count'],
  },
  cd4_count: {
    measures: '血液中 CD4+ T 细胞的绝对数量',
    note: '它在使用糖皮质激素或免疫抑制剂时会降低。',
    related: ['cd4_percentage', 'cd8_count', 'cd4_cd8_ratio'],
  },
  cd8_count: {
    measures: '血液中 CD8+ T 细胞的绝对数量',
    note: '它与 CD4+ T 细胞一起说明 T 细胞的组成。',
    related: ['cd8_percentage', 'cd4_count', 'cd4_cd8_ratio'],
  },
  cd19_count: {
    measures: '血液中 B 细胞的绝对数量',
    note: '它会被针对 B 细胞的药物有意降低，利妥昔单抗之后可以接近零。',
    related: ['cd19_percentage'],
  },
  nk_cell_count: {
    measures: '血液中自然杀伤细胞的绝对数量',
    note: '它参与清除被病毒感染的细胞，免疫抑制剂会让它减少。',
    related: ['nk_cell_percentage'],
  },
  cd4_cd8_ratio: {
    measures: 'CD4+ 与 CD8+ T 细胞数量之比',
    note: '它概括两类细胞的相对多少。',
    how: '比值变化可能来自 CD4，也可能来自 CD8，应看两个绝对计数，不要只看比值。',
    related: ['cd4_count', 'cd8_count'],
  },
  haptoglobin: {
    measures: '血液中结合珠蛋白的浓度',
    note: '它在红细胞被大量破坏时会降低，需要留意的是偏低。',
    tier: 'context_specific',
    related: ['reticulocyte_count', 'ldh', 'indirect_bilirubin', 'direct_coombs'],
  },
}

/** What the absolute counts tell that have no texts of their own. */
export const BLOOD_COUNT_MEASURES: Record<string, string> = {
  wbc: '一定体积血液中白细胞的总数',
  rbc_blood: '一定体积血液中红细胞的数量',
  plt: '一定体积血液中血小板的数量',
  neutrophil_count: '一定体积血液中中性粒细胞的绝对数量',
  lymphocyte_count: '一定体积血液中淋巴细胞的绝对数量',
  monocyte_count: '一定体积血液中单核细胞的绝对数量',
  eosinophil_count: '一定体积血液中嗜酸性粒细胞的绝对数量',
  basophil_count: '一定体积血液中嗜碱性粒细胞的绝对数量，这类细胞与过敏有关，本来就很少',
  reticulocyte_count: '外周血中刚从骨髓出来的年轻红细胞的绝对数量',
  nucleated_rbc_count: '外周血中仍带细胞核的幼稚红细胞的绝对数量，正常成年人几乎查不到',
}
