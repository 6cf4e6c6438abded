/**
 * What a medicine is and what to look out for, written from the cited pages for the person who takes it. The
 * common effects are also what the check-in offers to record, and what it stores.
 */
export interface MedicationSideEffectInfo {
  canonicalName: string
  intro: string
  specificNote?: string
  /** In the place of the usual heading and note above the common effects. */
  effectsTitle?: string
  effectsNote?: string
  commonEffects: readonly string[]
  urgentEffects?: readonly string[]
  sources: readonly MedicationSource[]
}

export interface MedicationSource {
  organization: string
  title: string
  url: string
}

type Content = Omit<MedicationSideEffectInfo, 'canonicalName'>

const GLUCOCORTICOID: Content = {
  intro: '糖皮质激素，能较快压住炎症。',
  specificNote: '规律服用后不要突然停药，身体自己的激素一时跟不上。',
  effectsNote: '用量越大、用得越久，越容易出现。',
  commonEffects: ['体重增加', '食欲增加', '容易瘀青', '情绪变化', '睡眠变化', '血糖或血压升高'],
  urgentEffects: [
    '漏服或减量后非常虚弱、呕吐或晕倒（立即急诊）',
    '发热或其他感染迹象',
    '黑便或剧烈胃痛',
    '视力变化',
    '髋部或肩部持续疼痛（可能伤到骨头）',
  ],
  sources: [acr('Prednisone', 'prednisone-deltasone')],
}

const MYCOPHENOLATE: Content = {
  intro: '免疫抑制剂，常用于狼疮肾炎。',
  specificNote: '会伤害胎儿：用药期间和停药后数周内都要可靠避孕，想要孩子请先和医生商量。',
  effectsNote: '随餐服用常能减轻。',
  commonEffects: ['恶心或胃部不适', '腹泻', '头痛或头晕', '手抖', '睡眠变化'],
  urgentEffects: [
    '发热、咳嗽或其他感染迹象',
    '腹泻不止或便中带血',
    '容易瘀青或出血',
    '气短',
    '可能怀孕（下次用药前先联系医生）',
  ],
  sources: [
    acr(
      'Mycophenolate Mofetil and Mycophenolate Sodium',
      'mycophenolate-mofetil-cellcept-and-mycophenolate-sodium-myfortic',
    ),
  ],
}

const INJECTED_TNF_INHIBITOR: Content = {
  intro: '注射用的 TNF 抑制剂，用于关节炎症，狼疮患者较少使用。',
  specificNote: '开始前要查结核；极少数人用药后会出现类似狼疮的病情。',
  effectsNote: '最长可能持续一周左右。',
  commonEffects: ['注射部位红肿或瘙痒', '注射部位疼痛'],
  urgentEffects: [
    '面部肿胀或呼吸困难（立即急诊）',
    '发热、久咳或夜间盗汗',
    '新的皮疹伴关节痛',
    '麻木或视力变化',
    '气短或腿肿（可能和心脏有关）',
  ],
  sources: [acr('Tumor Necrosis Factor (TNF) Inhibitors', 'tumor-necrosis-factor-tnf-inhibitors')],
}

const CONTENTS: Readonly<Record<string, Content>> = {
  羟氯喹: {
    intro: '抗疟药，用来稳定狼疮，也帮助皮肤和关节。',
    specificNote:
      '按时查眼睛：开始用药一年内查第一次，满五年后每年一次，有肾病或视网膜疾病、服用他莫昔芬或剂量较大时要更早；自行停药可能引起复发。',
    effectsNote: '恶心和腹泻常会随时间减轻。',
    commonEffects: ['恶心', '腹泻', '头痛', '食欲下降或胃痛', '皮疹', '皮肤或头发颜色变化'],
    urgentEffects: [
      '晕倒或心跳不规则（立即急诊）',
      '想伤害自己或出现幻觉（马上求助，不要独处）',
      '视物模糊、有暗点或阅读困难',
      '肌肉无力',
      '手抖、出汗、突然很饿（可能是低血糖）',
    ],
    sources: [
      acr('Hydroxychloroquine (Plaquenil)', 'hydroxychloroquine-plaquenil'),
      nlm('Hydroxychloroquine Drug Information', 'druginfo/meds/a601240.html'),
    ],
  },
  醋酸泼尼松: GLUCOCORTICOID,
  泼尼松龙: GLUCOCORTICOID,
  甲泼尼龙: {
    intro: '糖皮质激素，炎症严重时静脉输注，也有片剂。',
    specificNote: '片剂不要突然停用。',
    effectsNote: '多在输注时或刚输完时出现；长期使用还会有和泼尼松一样的反应。',
    commonEffects: [
      '面部潮红或出汗',
      '口中有金属味',
      '情绪或行为变化',
      '睡眠变化',
      '血糖或血压升高',
    ],
    urgentEffects: [
      '皮疹伴肿胀或呼吸困难（立即急诊）',
      '意识混乱、幻觉或抽搐（立即急诊）',
      '心跳过快或不规则',
      '发热或其他感染迹象',
    ],
    sources: [
      acr(
        'Intravenous (IV) Methylprednisolone (Solu-Medrol)',
        'intravenous-iv-methylprednisolone-solu-medrol',
      ),
    ],
  },
  地塞米松: {
    intro: '作用强、持续时间长的糖皮质激素。',
    specificNote: '不要突然停药；它的毫克数不能当作泼尼松的毫克数。',
    commonEffects: ['胃部不适', '头痛或头晕', '情绪变化', '痤疮', '容易瘀青', '睡眠变化'],
    urgentEffects: ['黑便', '视力变化', '面部或腿部浮肿', '肌肉无力', '感染一直不好'],
    sources: [nlm('Dexamethasone Drug Information', 'druginfo/meds/a682792.html')],
  },
  吗替麦考酚酯: MYCOPHENOLATE,
  麦考酚钠肠溶片: MYCOPHENOLATE,
  环磷酰胺: {
    intro: '强效免疫抑制剂，用于重要器官受累的严重病情。',
    specificNote: '勤排尿，按医生说的量喝水；第一次用药前先谈谈生育打算，停经时也要避孕。',
    effectsNote: '恶心可以治疗，头发通常会再长出来。',
    commonEffects: ['恶心或呕吐', '脱发', '月经变化', '皮疹'],
    urgentEffects: [
      '发热或寒战',
      '尿中带血或排尿灼痛',
      '瘀青或出血',
      '气短',
      '可能怀孕（下次用药前先联系医生）',
    ],
    sources: [acr('Cyclophosphamide (Cytoxan)', 'cyclophosphamide-cytoxan')],
  },
  硫唑嘌呤: {
    intro: '免疫抑制剂，帮助狼疮保持稳定。',
    specificNote:
      '除非医生特意安排，不要和别嘌醇或非布司他（痛风药）同用；可以问问医生要不要做基因检测（TPMT，东亚人尤其是 NUDT15）。',
    effectsNote: '分两次服用或饭后服用可能会好些，请先问医生。',
    commonEffects: ['恶心或呕吐', '胃部不适', '腹泻', '血细胞或肝酶变化'],
    urgentEffects: [
      '发热或其他感染迹象',
      '瘀青或出血',
      '呕吐，尤其是伴剧烈胃痛',
      '皮肤发黄或尿色变深',
      '皮疹',
    ],
    sources: [acr('Azathioprine (Imuran)', 'azathioprine-imuran')],
  },
  甲氨蝶呤: {
    intro: '调节免疫的药，多用于关节和皮肤。',
    specificNote: '每周只在固定的一天用，绝不能每天用；不要喝酒，怀孕时禁用。',
    effectsNote: '医生开了叶酸的话，按医嘱服用能减少这些反应。',
    commonEffects: ['恶心或胃部不适', '腹泻', '口腔溃疡', '肝酶升高'],
    urgentEffects: [
      '误当成每天用或用多了（立即急诊）',
      '发热、新出现的干咳、气短或其他感染迹象',
      '严重口腔溃疡、瘀青或出血',
      '皮肤发黄或尿色变深',
      '可能怀孕（下次用药前先联系医生）',
    ],
    sources: [acr('Methotrexate', 'methotrexate-rheumatrex-trexall-otrexup-rasuvo')],
  },
  他克莫司: {
    intro: '钙调磷酸酶抑制剂，让免疫细胞平静下来，用于狼疮肾炎。',
    specificNote: '每天在固定时间服用，不吃西柚，按时查血药浓度；不要自行更换品牌或剂型。',
    commonEffects: ['手抖', '头痛', '腹泻或便秘', '恶心', '手脚麻木或刺痛', '睡眠变化'],
    urgentEffects: [
      '意识混乱、抽搐，或剧烈头痛伴视力变化（立即急诊）',
      '心跳不规则伴无力（可能血钾过高，立即急诊）',
      '发热或其他感染迹象',
      '尿量明显减少或浮肿',
      '非常口渴、尿多（可能血糖升高）',
    ],
    sources: [nlm('Tacrolimus Drug Information', 'druginfo/meds/a601117.html')],
  },
  环孢素: {
    intro: '钙调磷酸酶抑制剂，让免疫细胞平静下来，用于狼疮肾炎。',
    specificNote: '要常查血压和肾功能；不要吃西柚。',
    effectsNote: '血压升高和肾脏受损自己感觉不到，要靠测量和化验发现。',
    commonEffects: ['毛发增多', '牙龈肿胀', '手抖', '头痛', '胃部不适', '血压升高'],
    urgentEffects: [
      '意识混乱、抽搐，或剧烈头痛伴视力变化（立即急诊）',
      '发热或其他感染迹象',
      '尿量明显减少或浮肿',
    ],
    sources: [
      acr('Cyclosporine (Neoral, Sandimmune, Gengraf)', 'cyclosporine-neoral-sandimmune-gengraf'),
    ],
  },
  来氟米特: {
    intro: '调节免疫的药，主要用于关节。',
    specificNote: '怀孕时禁用；药物在体内可留存长达两年，需要时医生能帮你更快清除；不要喝酒。',
    effectsNote: '大约五个人里有一个会腹泻，常会减轻。',
    commonEffects: ['腹泻', '恶心或胃痛', '消化不良', '脱发', '皮疹', '肝酶升高'],
    urgentEffects: [
      '起水疱的皮疹（立即急诊）',
      '皮肤发黄或尿色变深',
      '新出现的咳嗽或气短',
      '发热或其他感染迹象',
      '可能怀孕（下次用药前先联系医生）',
    ],
    sources: [acr('Leflunomide (Arava)', 'leflunomide-arava')],
  },
  贝利尤单抗: {
    intro: '一种抗体，挡住 B 细胞的生长信号，和其他药一起用于狼疮和狼疮肾炎。',
    specificNote: '现在或以前有过抑郁，请告诉医生。',
    effectsNote: '大多较轻。',
    commonEffects: ['恶心', '腹泻', '头痛', '肌肉酸痛', '注射部位红肿或瘙痒', '睡眠变化'],
    urgentEffects: [
      '想伤害自己（马上求助，不要独处）',
      '肿胀或呼吸困难，几天后也可能出现（立即急诊）',
      '情绪低落新出现或加重',
      '发热或其他感染迹象',
      '新出现的意识混乱、说话或走路困难',
    ],
    sources: [acr('Belimumab (Benlysta)', 'belimumab-benlysta')],
  },
  阿尼鲁单抗: {
    intro: '针对干扰素信号的抗体，和其他药一起用于成人中重度狼疮。',
    effectsNote: '大多较轻。',
    commonEffects: ['鼻塞', '上呼吸道感染', '支气管炎'],
    urgentEffects: [
      '面部肿胀或呼吸困难（立即急诊）',
      '身体一侧疼痛的水疱（可能是带状疱疹）',
      '发热、咳嗽或排尿灼痛',
    ],
    sources: [acr('Anifrolumab-fnia (Saphnelo)', 'anifrolumab-fnia-saphnelo')],
  },
  利妥昔单抗: {
    intro: '清除 B 细胞的抗体，有时用于狼疮。',
    specificNote: '第一次输注前要查乙肝。',
    effectsNote: '多在第一次输注时，一天之内出现。',
    commonEffects: ['喉咙发紧', '头晕', '背痛', '肌肉僵硬', '皮疹或瘙痒', '发热或寒战'],
    urgentEffects: [
      '输注时或输注后喘鸣、喉咙肿或胸痛（立即叫医护或急诊）',
      '发热或其他感染迹象',
      '皮肤发黄或尿色变深（可能是乙肝）',
      '新出现的意识混乱、视物或走路困难',
      '皮肤或口腔疼痛的破溃',
    ],
    sources: [acr('Rituximab (Rituxan and MabThera)', 'rituximab-rituxan-and-mabthera')],
  },
  伏环孢素: {
    intro: '钙调磷酸酶抑制剂，和其他药一起用于活动期的狼疮肾炎。',
    specificNote: '空腹整粒吞服，两次间隔约 12 小时；不要吃西柚。',
    commonEffects: ['腹泻', '头痛', '咳嗽', '脱发', '上腹不适', '血压升高'],
    urgentEffects: [
      '意识混乱、抽搐，或剧烈头痛伴视力变化（立即急诊）',
      '心跳不规则伴无力（可能血钾过高，立即急诊）',
      '发热或其他感染迹象',
      '尿量明显减少或浮肿',
    ],
    sources: [dailyMed('LUPKYNIS (voclosporin) capsule', '9f489295-1156-52c7-5fd0-5c4c52f9b813')],
  },
  静注人免疫球蛋白: {
    intro: '从许多献浆者的血浆中提取的抗体。',
    effectsNote: '大多较轻，也可以处理。',
    commonEffects: ['头痛', '肌肉酸痛', '恶心', '面部潮红', '发热或寒战'],
    urgentEffects: [
      '胸痛、气短或单侧腿肿（可能是血栓，立即急诊）',
      '面部肿胀或呼吸困难（立即急诊）',
      '剧烈头痛伴颈部僵硬',
      '尿量明显减少',
    ],
    sources: [acr('Intravenous Immunoglobulin (IVIG)', 'intravenous-immunoglobulin-ivig')],
  },
  沙利度胺: {
    intro: '减轻炎症的药，用于顽固的皮肤狼疮。',
    specificNote: '一粒就可能严重伤害胎儿：从用药前四周到停药后四周都要避孕，男性要用避孕套。',
    commonEffects: ['便秘', '起身时头晕', '口干或皮肤干燥', '体重变化', '困倦'],
    urgentEffects: [
      '可能怀孕（下次用药前先联系医生）',
      '胸痛、气短或单侧腿肿痛（可能是血栓，立即急诊）',
      '手脚麻木、刺痛或灼热（可能不会恢复）',
      '起水疱的皮疹',
    ],
    sources: [nlm('Thalidomide Drug Information', 'druginfo/meds/a699032.html')],
  },
  柳氮磺吡啶: {
    intro: '减轻关节和肠道炎症的药。',
    specificNote: '对磺胺过敏的人不能用；注意防晒。',
    effectsNote: '多在刚开始时出现，常会减轻；尿液变橙色没有害处。',
    commonEffects: ['头痛', '恶心', '腹部不适', '对阳光更敏感', '尿液变成橙黄色'],
    urgentEffects: ['发热伴皮疹', '咽痛一直不好', '瘀青或出血', '皮肤发黄'],
    sources: [acr('Sulfasalazine (Azulfidine)', 'sulfasalazine-azulfidine')],
  },
  托法替布: {
    intro: 'JAK 抑制剂，用于关节炎症。',
    specificNote: '有过血栓、心脏病，吸烟或有抗磷脂抗体，请告诉医生；用药前先查结核和肝炎。',
    commonEffects: ['头痛', '腹泻', '鼻塞或咽痛', '上呼吸道感染'],
    urgentEffects: [
      '胸痛、突然无力或说话困难（立即急诊）',
      '气短或单侧腿肿（可能是血栓，立即急诊）',
      '发热或其他感染迹象',
      '疼痛的水疱（可能是带状疱疹）',
      '剧烈腹痛伴发热',
    ],
    sources: [acr('Tofacitinib Citrate (Xeljanz)', 'tofacitinib-citrate-xeljanz')],
  },
  巴瑞替尼: {
    intro: 'JAK 抑制剂，用于关节炎症。',
    specificNote: '有过血栓、心脏病，吸烟或有抗磷脂抗体，请告诉医生；用药前先查结核和肝炎。',
    effectsNote: '带状疱疹不要等到复诊，尽快联系医生。',
    commonEffects: ['恶心', '上呼吸道感染', '唇疱疹或带状疱疹'],
    urgentEffects: [
      '胸痛、突然无力或说话困难（立即急诊）',
      '气短或单侧腿肿（可能是血栓，立即急诊）',
      '发热或其他感染迹象',
      '疼痛的水疱（可能是带状疱疹）',
      '剧烈腹痛伴发热',
    ],
    sources: [dailyMed('OLUMIANT (baricitinib)', '866e9f35-9035-4581-a4b1-75a621ab55cf')],
  },
  乌帕替尼: {
    intro: 'JAK 抑制剂，用于关节炎症。',
    specificNote:
      '有过血栓、心脏病，吸烟或有抗磷脂抗体，请告诉医生；用药前先查结核和肝炎；用药期间要可靠避孕。',
    effectsNote: '发热不要等到复诊，当天就联系医生。',
    commonEffects: ['咳嗽', '痤疮', '上呼吸道感染', '发热'],
    urgentEffects: [
      '胸痛、突然无力或说话困难（立即急诊）',
      '气短或单侧腿肿（可能是血栓，立即急诊）',
      '发热、疼痛的水疱（可能是带状疱疹）或其他感染迹象',
      '剧烈腹痛伴发热',
      '可能怀孕（下次用药前先联系医生）',
    ],
    sources: [dailyMed('RINVOQ (upadacitinib)', '2966aec7-2ef0-923c-d8ff-fe1a957bf095')],
  },
  阿达木单抗: INJECTED_TNF_INHIBITOR,
  依那西普: INJECTED_TNF_INHIBITOR,
  戈利木单抗: INJECTED_TNF_INHIBITOR,
  赛妥珠单抗: INJECTED_TNF_INHIBITOR,
  英夫利西单抗: {
    intro: '静脉输注的 TNF 抑制剂，用于关节炎症。',
    specificNote: '输完后请留下观察够时间；开始前要查结核。',
    effectsNote: '在输注时或几小时内出现，请马上告诉护士。',
    commonEffects: ['发热或寒战', '皮疹或荨麻疹'],
    urgentEffects: [
      '输注时或输注后胸闷、呼吸困难或肿胀（立即叫医护或急诊）',
      '发热、久咳或夜间盗汗',
      '新的皮疹伴关节痛',
      '麻木或视力变化',
      '气短或腿肿（可能和心脏有关）',
    ],
    sources: [acr('Infliximab (Remicade)', 'treatments')],
  },
  托珠单抗: {
    intro: '阻断炎症信号 IL-6 的药，用于关节炎症。',
    specificNote: '感染时 C 反应蛋白和体温也可能不高，要看自己的感觉。',
    effectsTitle: '主要靠化验发现',
    effectsNote: '自己感觉不到，要靠验血发现。',
    commonEffects: ['胆固醇或肝酶升高'],
    urgentEffects: [
      '剧烈腹痛伴发热（可能是肠穿孔，立即急诊）',
      '面部肿胀或呼吸困难（立即急诊）',
      '发热、咳嗽或感觉病得很重',
      '皮肤发黄',
    ],
    sources: [acr('Tocilizumab (Actemra)', 'tocilizumab-actemra')],
  },
  阿巴西普: {
    intro: '减慢 T 细胞活动的药，用于关节炎症。',
    commonEffects: ['头痛', '恶心', '咽痛', '鼻塞或流涕'],
    urgentEffects: ['面部肿胀或呼吸困难（立即急诊）', '发热或其他感染迹象', '有慢阻肺的人呼吸变差'],
    sources: [acr('Abatacept (Orencia)', 'treatments')],
  },
  华法林: {
    intro: '减慢凝血的药，预防新的血栓。',
    specificNote:
      '按时查 INR，加用任何新药、止痛药或草药前先问医生；会伤害胎儿，想要孩子请先和医生商量；绿叶菜要吃得均匀。',
    commonEffects: ['腹胀或腹痛', '味觉变化', '脱发', '怕冷'],
    urgentEffects: [
      '出血不止或呕血（立即急诊）',
      '剧烈头痛或头部受到撞击（立即急诊）',
      '黑便、血便、尿色发红或发褐，不寻常的瘀青或月经过多',
      '用药头几天皮肤发黑疼痛',
      '可能怀孕（下次用药前先联系医生）',
    ],
    sources: [nlm('Warfarin Drug Information', 'druginfo/meds/a682277.html')],
  },
  复方磺胺甲噁唑: {
    intro: '抗生素，也在强效免疫抑制治疗时用来预防一种肺部感染。',
    specificNote:
      '请告诉医生你有狼疮、是否对磺胺过敏、是否在用甲氨蝶呤：狼疮患者用这个药更容易过敏，狼疮也更容易复发。',
    commonEffects: ['恶心或呕吐', '食欲下降'],
    urgentEffects: [
      '皮疹起水疱或脱皮（立即急诊）',
      '其他任何皮疹',
      '发热或咽痛',
      '瘀青或出血',
      '水样或带血的腹泻',
    ],
    sources: [nlm('Co-Trimoxazole Drug Information', 'druginfo/meds/a684026.html')],
  },
  盐酸毛果芸香碱: {
    intro: '让唾液增多的药，用于口干。',
    specificNote: '喝足水，夜间开车要小心；哮喘没有控制好或有窄角型青光眼的人不能用。',
    commonEffects: ['出汗增多', '恶心', '流鼻涕', '寒战', '尿频', '夜间视物模糊'],
    urgentEffects: ['喘鸣或呼吸困难（立即急诊）', '晕倒或心跳不规则', '意识混乱', '眼痛'],
    sources: [nlm('Pilocarpine Drug Information', 'druginfo/meds/a608039.html')],
  },
  环孢素滴眼液: {
    intro: '减轻炎症，让眼睛分泌更多泪液。',
    specificNote: '滴药前取下隐形眼镜，15 分钟后再戴；瓶口不要碰到眼睛。',
    effectsNote: '滴药后的灼热感最常见，大约六个人里有一个。',
    commonEffects: ['眼部灼热或刺痛', '眼红', '流泪', '眼痒', '眼内异物感', '短暂视物模糊'],
    urgentEffects: ['眼痛一直不好', '视力明显变差', '有脓或眼睑肿'],
    sources: [
      dailyMed(
        'RESTASIS (cyclosporine ophthalmic emulsion)',
        '8e24af2b-bc1c-4849-94f2-6df950cdca89',
      ),
    ],
  },
  碳酸钙D3: {
    intro: '含维生素 D 的钙剂，用于骨骼。',
    specificNote: '和其他药间隔一到两小时，和羟氯喹间隔约四小时。',
    commonEffects: ['便秘', '胃部不适', '嗳气', '口干', '食欲下降'],
    sources: [nlm('Calcium Carbonate Drug Information', 'druginfo/meds/a601032.html')],
  },
  维生素D3: {
    intro: '帮助身体吸收钙的维生素。',
    specificNote: '不要自行加量，也不要自行再加其他含维生素 D 的产品，过多有害。',
    effectsTitle: '补剂也要留意用量',
    effectsNote: '这些是过量的表现，平常的用量不会这样。',
    commonEffects: ['恶心或食欲下降', '口渴、尿多', '肌肉无力', '血钙升高'],
    sources: [
      {
        organization: '美国国立卫生研究院膳食补充剂办公室（NIH ODS）',
        title: 'Vitamin D Fact Sheet for Consumers',
        url: 'https://ods.od.nih.gov/factsheets/VitaminD-Consumer/',
      },
    ],
  },
  骨化三醇: {
    intro: '有活性的维生素 D。',
    specificNote: '要查血钙；其他维生素 D 或钙剂，医生说要吃才吃。',
    effectsNote: '可能是血钙过高的表现，请尽早告诉医生。',
    commonEffects: ['食欲下降', '恶心', '便秘', '口渴、尿多', '乏力'],
    urgentEffects: ['意识混乱或非常嗜睡', '呕吐不止', '心跳不规则'],
    sources: [nlm('Calcitriol Drug Information', 'druginfo/meds/a682335.html')],
  },
  阿仑膦酸钠: {
    intro: '让骨骼更结实的药。',
    specificNote:
      '早晨空腹用一整杯水送服，之后至少 30 分钟保持上身直立、不吃东西；每周一次的片剂一周只吃一次。',
    commonEffects: ['烧心', '恶心', '胃痛', '腹胀', '肌肉或骨头疼痛'],
    urgentEffects: [
      '吞咽时疼痛或胸骨后疼痛',
      '下颌痛或牙齿松动',
      '新出现的大腿或腹股沟疼痛',
      '抽筋或麻刺感（可能血钙过低）',
    ],
    sources: [acr('Bisphosphonate Therapy', 'bisphosphonate-therapy')],
  },
  叶酸: {
    intro: '一种 B 族维生素，能减少甲氨蝶呤的副作用。',
    effectsTitle: '补充时需要知道',
    effectsNote: '医生开的剂量不受这个上限限制，不要自行减量。',
    commonEffects: ['大剂量可能掩盖维生素B12缺乏', '自行补充每天不超过1000微克'],
    sources: [nlm('Folic Acid in Diet', 'ency/article/002408.htm')],
  },
}

export const MEDICATION_SIDE_EFFECTS: readonly MedicationSideEffectInfo[] = Object.entries(
  CONTENTS,
).map(([canonicalName, content]) => ({ canonicalName, ...content }))

function acr(title: string, page: string): MedicationSource {
  const url = `https://rheumatology.org/patients/${page}`
  return { organization: '美国风湿病学会（ACR）', title, url }
}

function nlm(title: string, page: string): MedicationSource {
  return {
    organization: '美国国立医学图书馆（NLM）',
    title,
    url: `https://medlineplus.gov/${page}`,
  }
}

function dailyMed(title: string, setId: string): MedicationSource {
  const url = `https://dailymed.nlm.nih.gov/dailymed/drugInfo.cfm?setid=${setId}`
  return { organization: '美国国立医学图书馆 DailyMed', title, url }
}
