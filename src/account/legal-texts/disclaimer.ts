export const disclaimerTexts = {
  zh: {
    title: '医疗免责声明',
    effectiveDate: '生效日期：2026 年 8 月 24 日',
    intro: [
      'Orivane 帮你记录身体状况、准备复诊，不用于诊断疾病。',
      '识别结果、趋势图和提醒只帮你整理信息，不能代替医生的判断。',
    ],
    sections: [
      {
        title: '1. 本 App 不做诊断',
        important: true,
        body: [
          'App 里的「偏高」「偏低」「已保存」和趋势变化，只是在整理你记录的数值、参考范围和以往结果。它们不是诊断，也不代表病情好转或加重。',
        ],
      },
      {
        title: '2. AI 提取可能不准确',
        bullets: [
          'AI 读图时，可能看错或漏掉检验项目、结果、单位和参考范围。',
          '保存之前，请对照纸质报告逐项核对。',
          'App 里的内容与纸质报告不一致时，以纸质报告和医生的解释为准。',
        ],
      },
      {
        title: '3. 不预测病情，不推荐用药',
        bullets: [
          'App 不预测狼疮是否活动或复发。',
          'App 不建议你开始用药、加量、减量或停药。',
          '用药提醒只按你记下的医嘱提醒你。调整用药前，请先问医生。',
        ],
      },
      {
        title: '4. 医疗决定请咨询医生',
        body: [
          '检查、用药和治疗，由你和主治医生一起决定。',
          '出现新的症状，或原有症状加重时，请尽快就医，不要等 App 的提醒或识别结果。情况紧急时，请立即拨打急救电话。',
        ],
      },
    ],
  },
  en: {
    title: 'Medical Disclaimer',
    effectiveDate: 'Effective May 28, 2026',
    intro: [
      'Orivane helps you record how you are doing and prepare for appointments. It is not a tool for diagnosis.',
      'Recognized results, charts, and reminders only help you organize information. They do not replace your doctor’s judgment.',
    ],
    sections: [
      {
        title: '1. This app does not diagnose',
        important: true,
        body: [
          'Labels such as “high,” “low,” and “saved,” and changes in a trend, only arrange the values you recorded, reference ranges, and earlier results. They are not a diagnosis, and they do not tell you whether your condition is better or worse.',
        ],
      },
      {
        title: '2. AI extraction may be inaccurate',
        bullets: [
          'When AI reads an image, it may misread or miss tests, results, units, or reference ranges.',
          'Check every result against the paper report before you save it.',
          'If the app and the paper report differ, rely on the paper report and your doctor’s explanation.',
        ],
      },
      {
        title: '3. No disease prediction or medication advice',
        bullets: [
          'The app does not predict lupus activity or flares.',
          'The app does not advise you to start, increase, reduce, or stop a medication.',
          'Medication reminders only follow the plan from your doctor that you entered. Ask your doctor before you change it.',
        ],
      },
      {
        title: '4. Consult a clinician about medical decisions',
        body: [
          'Decisions about tests, medication, and treatment belong to you and the doctor who treats you.',
          'If you have new or worsening symptoms, seek care promptly. Do not wait for a reminder or a result in the app. In an emergency, call your local emergency number.',
        ],
      },
    ],
  },
} as const
