export const onboarding = {
  greetingTitle: ['这条路，我们一起走', 'We are with you on this journey'],
  greetingBody: [
    '有些疲惫，只有经历过的人才懂。\n有些指标，反复看了很多次才会在意。\n这个小本子，想帮你把这些细节好好留下。',
    'Some kinds of fatigue are hard to explain.\nSome results only make sense after seeing them many times.\nThis notebook helps you keep those details together.',
  ],
  greetingButton: ['好的', 'Continue'],
  slideMetricsTitle: [
    '拍张检验单，\n剩下的交给我们',
    'Photograph a lab report.\nWe will organize the rest.',
  ],
  slideMetricsBody: [
    '拍一下，AI 自动认出医院、日期\n和每一项指标，分门别类整理好。',
    'AI extracts the hospital, date, and test results,\nthen organizes them into clear categories.',
  ],
  slideReportTitle: ['复诊不慌，\n一份报告递给医生', 'Walk into follow-ups\nwith a clear summary'],
  slideReportBody: [
    '症状打卡 + 检验趋势，AI 写成几句\n摘要和「复诊沟通重点」，导出\nPDF，医生几秒就能看懂你。',
    'Combine symptom check-ins and lab trends into\na concise PDF summary and follow-up discussion points.',
  ],
  slideTodayTitle: ['每天两分钟，\n记下身体的声音', 'Two minutes a day\nto record how you feel'],
  slideTodayBody: [
    '吃药、感受、红疹随手拍照留档，\n慢慢连成属于你的健康曲线。',
    'Track medication, symptoms, and photos over time\nto build your personal health record.',
  ],
  medicationTitle: ['先把一种常用药放进药盒', 'Start with one daily medicine'],
  medicationBody: [
    '先选一个常用药名，也可以直接改成自己的。这里只记录基础信息，不会自动开启提醒。',
    'Pick a common name or edit it to your own. This only records the basics and does not turn reminders on automatically.',
  ],
  medicationSave: ['保存并开始', 'Save and Start'],
  skip: ['跳过', 'Skip'],
  next: ['下一步', 'Next'],
} as const
