/** Quotes a result of that day as the hospital printed it, such as "0.465g/L". */
export type Quote = (test: string) => string

/**
 * Laboratory results aren't typed into these texts: illness asks for them through Quote, while
 * complaint, advice and notes are plain strings and can't quote any.
 */
export interface ClinicNote {
  /** Of the visit nearest to that month of the life. */
  month: number
  complaint: string
  /**
   * A function, because the results are known only when the note has met its visit. A text that
   * needs none may leave the argument out, as the one at month 80 does.
   */
  illness: (quote: Quote) => string
  /** What is changed in the medicines stands behind it. */
  advice: string
  notes?: string
  /**
   * Set at months 50, 80 and 105.5. Elsewhere the field is absent, so whoever reads it has to
   * handle undefined.
   */
  type?: 'prescription' | 'procedure_form'
}

/**
 * Ordered by month. The prose counts time from earlier entries, so moving a month means rereading
 * the texts around it. The keys given to quote are those that measureBlood and measureUrine
 * return, such as upcr or c3; a new note has to keep to them.
 */
export const CLINIC_NOTES: readonly ClinicNote[] = [
  {
    month: 0,
    complaint: '面部红斑、多关节肿痛2月，低热1周',
    illness: (quote) =>
      `2月前日晒后出现双颊蝶形红斑，累及鼻梁，伴双手近端指间关节、腕关节肿痛，晨僵约1小时。近1周午后低热，最高37.9℃，脱发明显，偶有口腔溃疡。外院曾按皮炎治疗无效。今日查白细胞${quote('wbc')}，补体C3 ${quote('c3')}，抗双链DNA抗体${quote('anti_dsdna_quantitative')}，尿蛋白/肌酐${quote('upcr')}。`,
    advice: '收入院完善检查。严格防晒，眼科查眼底建立基线。',
  },
  {
    month: 0.9,
    complaint: '出院后2周复诊',
    // The two weeks in the complaint fit the photo of month 0.47 in kept-pictures.ts, taken on
    // coming home: 0.9 - 0.47 is 0.43 of a month, or about 13 days.
    illness: (quote) =>
      `体温正常，面部红斑变淡，关节肿痛减轻，晨僵约20分钟。食欲增加，睡眠浅。复查补体C3 ${quote('c3')}，血小板${quote('plt')}。`,
    advice: '激素按计划递减，勿自行停药。2周、4周后查血常规和肝功能。',
  },
  {
    month: 2,
    complaint: '系统性红斑狼疮治疗2月，复查',
    illness: (quote) =>
      `无发热，偶有手指僵硬，红斑大部分消退。硫唑嘌呤耐受可，轻度胃部不适。血常规白细胞${quote('wbc')}，丙氨酸氨基转移酶${quote('alt')}。`,
    advice: '硫唑嘌呤餐后服可减轻胃部不适。',
  },
  {
    month: 4.7,
    complaint: '规律随访',
    illness: (quote) =>
      `一般情况好，已恢复全日工作。无新发皮疹、口腔溃疡，尿液无泡沫。红细胞沉降率${quote('esr')}，补体C3 ${quote('c3')}。`,
    advice: '适度活动，继续防晒。',
  },
  {
    month: 8,
    complaint: '规律随访，询问能否减药',
    illness: (quote) =>
      `近2月无关节肿痛，劳累后轻度乏力。抗双链DNA抗体${quote('anti_dsdna_quantitative')}，补体C3 ${quote('c3')}，尿常规未见异常。`,
    advice: '病情稳定，可先减激素，不同时减两种药。',
  },
  {
    month: 13.4,
    complaint: '规律随访1年',
    illness: (quote) =>
      `遇冷时手指发白、发紫，数分钟后转红，无指端溃疡。其余无不适。血红蛋白${quote('hgb')}，肌酐${quote('creatinine')}。`,
    advice: '注意手部保暖。羟氯喹用药满1年，预约眼底及视野检查。',
  },
  {
    month: 18.8,
    complaint: '规律随访',
    // The value quoted here is just starting to rise: strainOfAzathioprine peaks at month 20 and
    // reaches 1.6 months to either side. At 1.2 months before the peak it gives 1 - 1.2 / 1.6 =
    // 0.25, so ALT is near 17 + 112 * 0.25 = 45.
    illness: (quote) => `无特殊不适。丙氨酸氨基转移酶${quote('alt')}，未饮酒，未服其他药物。`,
    advice: '6周内复查肝功能及血常规，出现恶心、尿色加深随时就诊。',
  },
  {
    month: 20.1,
    complaint: '恶心、食欲差3天',
    // Close to the peak of the strain, where ALT is near 129 before variation. Shifting this month
    // or the peak alone would leave the nausea beside normal liver values.
    illness: (quote) =>
      `3天前起恶心，晨起明显，无发热、腹痛。今日丙氨酸氨基转移酶${quote('alt')}，谷氨酰转肽酶${quote('ggt')}，血小板${quote('plt')}。`,
    advice: '考虑硫唑嘌呤相关肝损伤。4至6周后复查肝功能。',
  },
  {
    month: 24.4,
    complaint: '停用硫唑嘌呤后4月复查',
    // Month 24.4 is 4.3 months after the note that suspects the medicine, and the strain is back
    // to 0, which is what lets the text call the liver normal.
    illness: (quote) =>
      `肝功能恢复正常（丙氨酸氨基转移酶${quote('alt')}）。自觉良好，近期加班多。补体C3 ${quote('c3')}，尿蛋白/肌酐${quote('upcr')}。`,
    advice: '暂不加免疫抑制剂。每2至3个月查尿常规、补体，尿中泡沫增多及时就诊。',
  },
  {
    month: 27,
    complaint: '尿中泡沫增多3周',
    // Blood pressure is typed in, since neither measuring function returns one. The laboratory
    // results beside it go through quote.
    illness: (quote) =>
      `3周来尿泡沫细密、久置不散，晨起眼睑浮肿，无肉眼血尿，无发热。血压132/84mmHg。尿蛋白/肌酐${quote('upcr')}，沉渣红细胞${quote('rbc_urine')}，补体C3 ${quote('c3')}。`,
    advice: '考虑狼疮肾脏受累，建议尽快住院行肾穿刺活检。低盐饮食，记录体重和尿量。',
  },
  {
    month: 28.1,
    complaint: '双下肢浮肿1周，入院行肾活检',
    illness: (quote) =>
      `双踝凹陷性水肿，尿量约1200ml/日。白蛋白${quote('albumin')}，肌酐${quote('creatinine')}，尿蛋白/肌酐${quote('upcr')}，抗双链DNA抗体${quote('anti_dsdna_quantitative')}。`,
    advice: '收入院。甲泼尼龙静脉冲击3天后改口服，联合免疫抑制剂，并预防感染。',
    notes: '已向患者说明用药期间需可靠避孕。',
  },
  {
    month: 29.5,
    complaint: '狼疮性肾炎治疗后复查',
    illness: (quote) =>
      `浮肿减轻，体重下降约2kg。食欲亢进，入睡困难。空腹血糖${quote('glucose')}，白蛋白${quote('albumin')}，尿蛋白/肌酐${quote('upcr')}。`,
    advice: '控制主食和甜食，自测空腹血糖。发热、咳嗽当天联系医生。',
  },
  {
    month: 31.2,
    complaint: '狼疮性肾炎治疗3月复查',
    // Three months are counted from the admission at 28.1, and the half year of the next note
    // likewise: 34 - 28.1 = 5.9.
    illness: (quote) =>
      `无浮肿。尿蛋白/肌酐${quote('upcr')}，总胆固醇${quote('total_cholesterol')}。骨密度偏低，已开始服阿仑膦酸钠，无吞咽不适。`,
    advice: '继续诱导治疗，避免人群聚集。',
  },
  {
    month: 34,
    complaint: '狼疮性肾炎治疗半年评估',
    illness: (quote) =>
      `精神、睡眠好转。尿蛋白/肌酐${quote('upcr')}，肌酐${quote('creatinine')}，补体C3 ${quote('c3')}。达到部分缓解。`,
    advice: '激素缓慢递减，免疫抑制剂不减。',
  },
  {
    month: 36.8,
    complaint: '仍有少量蛋白尿，复查',
    illness: (quote) =>
      `无自觉症状，血压128/82mmHg。尿蛋白/肌酐${quote('upcr')}，血钾${quote('potassium')}。`,
    advice: '低盐，2至4周后复查血钾、肌酐。',
  },
  {
    month: 42.5,
    complaint: '规律随访',
    illness: (quote) =>
      `关节、皮肤无不适。尿蛋白/肌酐${quote('upcr')}，补体C3 ${quote('c3')}。体重较治疗初期下降，面容基本恢复。`,
    advice: '进入维持治疗，每2至3个月复查。',
  },
  {
    month: 50,
    complaint: '规律随访，开药',
    illness: (quote) =>
      `病情平稳，工作生活如常。血红蛋白${quote('hgb')}，尿蛋白/肌酐${quote('upcr')}。`,
    advice: '3个月后复诊。',
    type: 'prescription',
  },
  {
    month: 56,
    complaint: '规律随访',
    // The positive antibody is stated without a quote; it agrees with anti_ssa, which
    // measureImmunity holds at 2 on every day.
    illness: (quote) =>
      `近3月无发作。口干，夜间需饮水，无眼部不适。抗SSA抗体既往阳性。尿酸${quote('uric_acid')}。`,
    advice: '多饮水，口腔科定期检查，完善泪液分泌试验。',
  },
  {
    month: 62.6,
    complaint: '双手关节肿痛、面部红斑2周',
    illness: (quote) =>
      `2周前连续户外活动后面颊再发红斑，随后双手掌指关节、右膝肿痛，晨僵约50分钟。尿液无变化。C反应蛋白${quote('crp')}，补体C3 ${quote('c3')}，尿蛋白/肌酐${quote('upcr')}。`,
    advice: '皮肤、关节活动，肾脏稳定。短期增加激素，外出防晒，避开暴晒时段。',
  },
  {
    month: 64.5,
    complaint: '关节肿痛好转，复诊',
    illness: (quote) =>
      `红斑消退大半，仅右手中指晨起发僵。红细胞沉降率${quote('esr')}，白细胞${quote('wbc')}。`,
    advice: '两个月内逐步减回原剂量。骨密度复查后考虑停阿仑膦酸钠。',
  },
  {
    month: 72.2,
    complaint: '规律随访，羟氯喹用药6年',
    illness: (quote) =>
      `无不适。眼科检查未见黄斑改变。补体C3 ${quote('c3')}，肌酐${quote('creatinine')}。`,
    advice: '羟氯喹累积剂量渐高，每年查眼底、视野及OCT。',
  },
  {
    month: 80,
    complaint: '肝肾功能、血脂、尿常规复查申请',
    illness: () => '病情稳定期常规监测，空腹采血，留取晨尿中段。',
    advice: '申请项目：血细胞分析、尿液分析、肝肾功能、血脂、电解质、补体、抗dsDNA抗体。',
    type: 'procedure_form',
  },
  {
    month: 87,
    complaint: '规律随访，要求减免疫抑制剂',
    // The nearly two stable years run from the flare that was settling at 64.5: 87 - 64.5 = 22.5
    // months.
    illness: (quote) =>
      `稳定近2年。尿蛋白/肌酐${quote('upcr')}，抗双链DNA抗体${quote('anti_dsdna_quantitative')}，补体C3 ${quote('c3')}。`,
    advice: '已沟通减药后复发风险。减量后每2个月查尿蛋白和补体。',
  },
  {
    month: 94,
    complaint: '减药后复查',
    // This text claims that both values are worse than before. That holds only while kidney and
    // overall activity are higher at this visit than at the one near month 87, so check it when
    // the course of the illness changes.
    illness: (quote) =>
      `减药后约半年，劳累后易疲乏，无浮肿。尿蛋白/肌酐${quote('upcr')}，补体C3 ${quote('c3')}，均较前变差。`,
    advice: '警惕肾炎复发，缩短复查间隔，若尿蛋白继续升高则恢复足量治疗。',
  },
  {
    month: 95.6,
    complaint: '蛋白尿加重，狼疮性肾炎复发',
    illness: (quote) =>
      `双踝轻度浮肿，伴手指关节痛。尿蛋白/肌酐${quote('upcr')}，沉渣红细胞${quote('rbc_urine')}，白蛋白${quote('albumin')}，肌酐${quote('creatinine')}。`,
    advice: '恢复足量治疗。拟加用生物制剂，先筛查结核、乙肝。',
  },
  {
    month: 97.5,
    complaint: '复发治疗后复查，准备使用贝利尤单抗',
    // The screening results are fixed words because no key in the laboratory values stands for
    // them.
    illness: (quote) =>
      `浮肿消退，关节痛减轻。尿蛋白/肌酐${quote('upcr')}。结核、乙肝筛查阴性。既往无抑郁病史。`,
    advice: '已讲解自行皮下注射的方法。如有情绪低落请立即告知。',
  },
  {
    month: 101,
    complaint: '贝利尤单抗治疗后复查',
    illness: (quote) =>
      `注射部位偶有红肿，1日内自行消退。尿蛋白/肌酐${quote('upcr')}，免疫球蛋白G ${quote('igg')}。`,
    advice: '疗效好，继续。每3个月查免疫球蛋白。',
  },
  {
    month: 105.5,
    complaint: '规律随访',
    illness: (quote) =>
      `无特殊。血压118/74mmHg。补体C3 ${quote('c3')}，尿蛋白/肌酐${quote('upcr')}。`,
    advice: '按时复诊。',
    type: 'prescription',
  },
  {
    month: 112,
    complaint: '规律随访',
    illness: (quote) =>
      `病情稳定，已恢复游泳。抗双链DNA抗体${quote('anti_dsdna_quantitative')}，肌酐${quote('creatinine')}，尿蛋白/肌酐${quote('upcr')}。`,
    advice: '接种疫苗前先咨询。',
  },
  {
    month: 118.6,
    complaint: '近2周手指晨僵，复查',
    illness: (quote) =>
      `劳累后手指晨僵约10分钟，无肿胀，无皮疹。C反应蛋白${quote('crp')}，补体C3 ${quote('c3')}，尿蛋白/肌酐${quote('upcr')}。`,
    advice: '暂不调整激素，热敷、手指操。若晨僵超过半小时或出现肿胀提前复诊。',
  },
]
