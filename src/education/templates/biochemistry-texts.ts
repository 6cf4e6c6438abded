import type { TemplateTexts } from '@/education/education-entry'

/** Liver, metabolism, minerals, fats and blood pressure. */
export const BIOCHEMISTRY_TEMPLATE_TEXTS: TemplateTexts = {
  alt: {
    measures: '丙氨酸氨基转移酶在血液中的活性',
    note: '它能提示肝细胞受伤，但说不出原因。',
    related: ['ast', 'total_bilirubin'],
  },
  ast: {
    measures: '天门冬氨酸氨基转移酶在血液中的活性',
    note: '它能提示肝脏或肌肉受损，运动后也会升高。',
    related: ['alt', 'ck'],
  },
  albumin: {
    measures: '血液中白蛋白的浓度',
    note: '它能反映肝脏的制造和尿里的丢失，炎症时也会降低。',
    related: ['total_protein', 'upcr'],
  },
  total_protein: {
    measures: '血液中白蛋白与球蛋白的总浓度',
    note: '它能给出概览，一升一降时可能互相抵消。',
    related: ['albumin', 'globulin', 'ag_ratio'],
  },
  globulin: {
    measures: '总蛋白减去白蛋白后剩下的部分',
    note: '它能粗略反映抗体的多少。',
    related: ['total_protein', 'albumin', 'igg'],
  },
  ag_ratio: {
    measures: '白蛋白与球蛋白的比值',
    note: '它降低时，可能是白蛋白少了，也可能是球蛋白多了，要看两个原始数值。',
    related: ['albumin', 'globulin'],
  },
  prealbumin: {
    measures: '血液中前白蛋白的浓度',
    note: '它几天内就会变化，能提示近期的营养和炎症，单独看不能判断营养好坏。',
    related: ['albumin'],
  },
  alp: {
    measures: '碱性磷酸酶在血液中的活性',
    note: '它能提示胆道或骨骼的变化，怀孕和生长期本来就偏高。',
    related: ['ggt'],
  },
  ggt: {
    measures: 'γ-谷氨酰转肽酶在血液中的活性',
    note: '它能提示胆道的变化，饮酒和一些药物也会让它升高。',
    related: ['alp', 'alt'],
  },
  total_bilirubin: {
    measures: '血液中胆红素的总浓度',
    note: '它能提示红细胞破坏增多，或肝胆清除变慢。',
    related: ['direct_bilirubin', 'indirect_bilirubin'],
  },
  direct_bilirubin: {
    measures: '经过肝脏处理的那部分胆红素的浓度',
    note: '它升高时，线索多在肝脏或胆汁的排出。',
    related: ['total_bilirubin', 'indirect_bilirubin'],
  },
  indirect_bilirubin: {
    measures: '还没有经过肝脏处理的那部分胆红素的浓度',
    note: '它升高时，要看红细胞有没有被破坏；也有人天生偏高而没有害处。',
    related: ['total_bilirubin', 'haptoglobin', 'ldh'],
  },
  ldh: {
    measures: '乳酸脱氢酶在血液中的活性',
    note: '它能提示某处细胞受损，却指不出位置。',
    related: ['haptoglobin', 'indirect_bilirubin', 'ck'],
  },
  ck: {
    measures: '肌酸激酶在血液中的活性',
    note: '它能提示肌肉受损，运动后偏高很常见。',
    related: ['ast', 'ldh'],
  },
  sodium: {
    measures: '血液中钠的浓度',
    note: '它能反映身体里水和钠的平衡，与吃盐多少不是一回事。',
  },
  potassium: {
    measures: '血液中钾的浓度',
    note: '它能反映肾脏的排钾情况，血样中红细胞破裂时会假性偏高。',
  },
  chloride: {
    measures: '血液中氯的浓度',
    note: '它通常跟着血钠一起升降，呕吐时会偏低。',
    related: ['sodium'],
  },
  calcium: {
    measures: '血液中钙的总浓度',
    note: '它能反映钙的平衡，白蛋白偏低时总钙也会偏低。',
    related: ['albumin', 'vitamin_d', 'phosphorus'],
  },
  phosphorus: {
    measures: '血液中磷的浓度',
    note: '它能反映肾脏的排磷情况，饮食会让它在几小时内起伏。',
    related: ['calcium', 'creatinine'],
  },
  magnesium: {
    measures: '血液中镁的浓度',
    note: '它偏低时，常与腹泻或某些药物有关；偏高时要留意肾功能。',
    related: ['potassium', 'calcium'],
  },
  glucose: {
    measures: '抽血时血液中葡萄糖的浓度',
    note: '它能反映当时的血糖，空腹和餐后差别很大。',
    related: ['hba1c'],
  },
  hba1c: {
    measures: '与葡萄糖结合的血红蛋白所占的比例',
    note: '它能反映两三个月的平均血糖，贫血和输血会影响它。',
    related: ['glucose'],
  },
  vitamin_d: {
    measures: '血液中 25-羟基维生素 D 的浓度',
    note: '它能反映维生素 D 的储备，晒太阳少的人常偏低。',
    related: ['calcium', 'phosphorus'],
  },
  homocysteine: {
    measures: '血液中同型半胱氨酸的浓度',
    note: '它升高时，可能与缺少维生素 B12、B6 或叶酸有关，吸烟和年龄也会影响。',
    related: ['vitamin_b12', 'serum_folate'],
  },
  triglycerides: {
    measures: '血液中甘油三酯的浓度',
    note: '它能反映血脂和饮食，受上一餐影响最大。',
    related: ['total_cholesterol', 'hdl', 'ldl'],
  },
  total_cholesterol: {
    measures: '血液中各种胆固醇的总浓度',
    note: '它只给出总数，要知道是哪一部分变了，还得看低密度和高密度脂蛋白胆固醇。',
    related: ['triglycerides', 'hdl', 'ldl'],
  },
  hdl: {
    measures: '血液中高密度脂蛋白胆固醇的浓度',
    note: '它与多数血脂相反，需要留意的是偏低。',
    related: ['ldl', 'total_cholesterol'],
  },
  ldl: {
    measures: '血液中低密度脂蛋白胆固醇的浓度',
    note: '它能反映容易沉积在血管壁上的胆固醇。',
    related: ['hdl', 'total_cholesterol'],
  },
  serum_iron: {
    measures: '血液中正在运输的铁的浓度',
    note: '它一天之内起伏很大，刚吃过铁剂也会升高，单独看几乎没有意义。',
    related: ['ferritin', 'transferrin', 'transferrin_saturation'],
  },
  transferrin: {
    measures: '血液中运送铁的转铁蛋白的浓度',
    note: '它在缺铁时反而升高，炎症时降低，方向与铁蛋白相反。',
    related: ['serum_iron', 'tibc', 'transferrin_saturation'],
  },
  tibc: {
    measures: '血液最多能结合的铁的总量',
    note: '它在缺铁时升高，表示运送铁的空位变多。',
    related: ['transferrin', 'uibc', 'transferrin_saturation'],
  },
  uibc: {
    measures: '血液里还空着、没有结合铁的部分',
    note: '它等于总铁结合力减去血清铁，缺铁时升高。',
    related: ['tibc', 'serum_iron', 'transferrin_saturation'],
  },
  transferrin_saturation: {
    measures: '转铁蛋白中已经装上铁的比例',
    note: '它在缺铁和炎症时都会降低，要和铁蛋白对照才能分清。',
    related: ['serum_iron', 'tibc', 'ferritin'],
  },
  vitamin_b12: {
    measures: '血液中维生素 B12 的浓度',
    note: '它偏低时，可能与不吃动物性食物或吸收不好有关，血常规正常也可能缺乏。',
    related: ['mean_corpuscular_volume', 'hgb', 'serum_folate'],
  },
  serum_folate: {
    measures: '血液中叶酸的浓度',
    note: '它受最近几餐影响；叶酸片可能是治疗的一部分，不要自行改动。',
    related: ['mean_corpuscular_volume', 'hgb', 'vitamin_b12'],
  },
  sbp: {
    measures: '心脏收缩时血管里的压力',
    note: '它能反映血压，紧张和疼痛时会暂时升高。',
    related: ['dbp', 'creatinine'],
  },
  dbp: {
    measures: '心脏放松时血管里的压力',
    note: '它与收缩压成对记录，缺一不可。',
    related: ['sbp', 'creatinine'],
  },
}
