import { HOSPITAL_A, HOSPITAL_B } from '@/dev-seed/export-results'
import type { SampleMedication } from '@/dev-seed/sample-medications'

/** The papers of the four visits whose lab reports the record holds too. */
export const SAMPLE_MEDICAL_RECORDS = [
  {
    id: 'test-mr-1',
    hospital: HOSPITAL_A,
    visitDate: '2025-07-10',
    chiefComplaint: '关节疼痛加重，伴面部皮疹、明显乏力。',
    presentIllness:
      '近两周双侧腕关节、踝关节疼痛加重，晨僵约1小时；面部蝶形红斑，日晒后加重；睡眠差。无发热，无口腔溃疡。',
    pastHistory:
      '2022年按2019年ACR/EULAR分类标准确诊系统性红斑狼疮，长期服用羟氯喹、泼尼松；2023年因蛋白尿加用吗替麦考酚酯。青霉素过敏。',
    diagnosis: '系统性红斑狼疮，活动期。SLEDAI-2K 10分（关节炎、皮疹、低补体、抗dsDNA抗体阳性）。',
    treatment:
      '泼尼松加至每日20mg，两周后减量；羟氯喹、吗替麦考酚酯继续服用。注意防晒。两周后复查血常规、补体、抗dsDNA抗体。',
    prescribed: [
      { name: '泼尼松', dose: '20mg', frequency: '每天一次，早餐后', note: '两周后减至15mg' },
      { name: '羟氯喹', dose: '0.2g', frequency: '每天两次', note: null },
      { name: '吗替麦考酚酯', dose: '0.5g', frequency: '每天两次', note: null },
    ],
  },
  {
    id: 'test-mr-2',
    hospital: HOSPITAL_A,
    visitDate: '2026-01-15',
    chiefComplaint: '定期复诊，病情平稳。',
    presentIllness: '关节疼痛明显好转，皮疹消退，偶有轻微乏力。泼尼松已减至每日10mg，耐受良好。',
    pastHistory: '系统性红斑狼疮病史同前，青霉素过敏。2025年7月病情复发，泼尼松加量后控制。',
    diagnosis: '系统性红斑狼疮，缓解期。SLEDAI-2K 2分，补体轻度偏低。',
    treatment: '泼尼松每日10mg，其他药物不变；继续补充钙剂和叶酸。三个月后复查。',
    prescribed: [
      { name: '泼尼松', dose: '10mg', frequency: '每天一次，早餐后', note: null },
      { name: '羟氯喹', dose: '0.2g', frequency: '每天两次', note: null },
      { name: '钙尔奇D', dose: '600mg', frequency: '每天一次', note: '饭后服用' },
    ],
  },
  {
    id: 'test-mr-3',
    hospital: HOSPITAL_B,
    visitDate: '2025-10-22',
    chiefComplaint: '异地就诊，复查尿蛋白。',
    presentIllness:
      '外出期间尿中泡沫增多，自测尿蛋白阳性。无水肿，无血尿，无关节不适。血压118/76mmHg。',
    pastHistory:
      '2023年起有蛋白尿，服用吗替麦考酚酯后好转。目前服用羟氯喹0.2g每日两次、泼尼松每日15mg、吗替麦考酚酯0.5g每日两次。青霉素过敏。',
    diagnosis: '狼疮性肾炎，尿蛋白及尿蛋白肌酐比较前升高。',
    treatment:
      '适当多饮水，低盐饮食，用药方案不变。一个月内回常去的医院复查24小时尿蛋白及尿蛋白肌酐比；如继续升高，再考虑调整吗替麦考酚酯剂量。',
    prescribed: [
      {
        name: '吗替麦考酚酯',
        dose: '0.5g',
        frequency: '每天两次',
        note: '暂维持，一个月后视情况加量',
      },
    ],
  },
  {
    id: 'test-mr-4',
    hospital: HOSPITAL_B,
    visitDate: '2026-03-08',
    chiefComplaint: '关节肿痛，睡眠差，情绪低落。',
    presentIllness:
      '近三周手指关节、膝关节肿痛，晨僵超过1小时，夜间因疼痛难以入睡，担心病情复发。无发热，无新发皮疹。',
    pastHistory:
      '系统性红斑狼疮，曾多次复发。目前服用羟氯喹0.2g每日两次、泼尼松每日10mg、吗替麦考酚酯0.5g每日两次。',
    diagnosis: '系统性红斑狼疮，轻度活动。SLEDAI-2K 6分（关节炎、抗dsDNA抗体轻度升高）。',
    treatment:
      '泼尼松每日15mg，服用四周后减量；布洛芬饭后服用两周。关注情绪变化，必要时转心理科。四周后复查。',
    prescribed: [
      { name: '泼尼松', dose: '15mg', frequency: '每天一次，早餐后', note: '四周后减至10mg' },
      {
        name: '布洛芬缓释胶囊',
        dose: '0.3g',
        frequency: '每天三次，饭后',
        note: '服用两周，注意胃部不适',
      },
      { name: '羟氯喹', dose: '0.2g', frequency: '每天两次', note: null },
    ],
  },
]

export const SAMPLE_MEDICATIONS: readonly SampleMedication[] = [
  {
    id: 'test-med-1',
    name: '羟氯喹',
    strength: '0.2g/片',
    pills: 1,
    times: ['08:00', '20:00'],
    reminds: true,
    since: '2022-09-01',
    colour: 'mint',
    shape: 'round',
  },
  {
    id: 'test-med-2',
    name: '泼尼松',
    strength: '5mg/片',
    pills: 2,
    times: ['08:00'],
    reminds: true,
    since: '2022-09-01',
    colour: 'amber',
    shape: 'round',
  },
  {
    id: 'test-med-3',
    name: '吗替麦考酚酯',
    strength: '0.5g/片',
    pills: 1,
    times: ['08:00', '20:00'],
    reminds: true,
    since: '2023-03-15',
    colour: 'sky',
    shape: 'capsule',
  },
  {
    id: 'test-med-4',
    name: '钙尔奇D',
    strength: '600mg/片',
    pills: 1,
    times: ['12:00'],
    reminds: false,
    since: '2023-01-01',
    colour: 'sand',
    shape: 'oblong',
  },
  {
    id: 'test-med-5',
    name: '叶酸',
    strength: '0.4mg/片',
    pills: 1,
    times: ['08:00'],
    reminds: false,
    since: '2023-01-01',
    colour: 'sprout',
    shape: 'round',
  },
]
