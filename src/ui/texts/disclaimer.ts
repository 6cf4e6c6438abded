export const disclaimer = {
  eyebrow: ['医疗免责声明', 'MEDICAL DISCLAIMER'],
  title: ['使用前须知', 'Before You Begin'],
  subtitle: [
    '请先确认这些边界，再开始记录。',
    'Please understand these boundaries before recording your health information.',
  ],
  noDiagnosisTitle: ['本 App 不做诊断', 'This app does not diagnose'],
  noDiagnosisBody: [
    'Orivane只帮助你整理和追踪检验单数据。任何健康相关决定，请以医生判断和原始报告为准。',
    'Orivane helps organize and track lab reports. Base health decisions on your original reports and advice from qualified clinicians.',
  ],
  aiTitle: ['AI 提取可能不准确', 'AI extraction may be inaccurate'],
  aiBody: [
    '本 App 使用 AI 从你上传的检验单图片中提取文字和数值。AI 提取可能出现识别错误、遗漏或误读。请根据原始检验单核对重要数值。',
    'The app uses AI to extract text and values from uploaded lab report images. It may misread, omit, or confuse information. Check important values against the original report.',
  ],
  doctorTitle: ['医疗决定请咨询医生', 'Consult a clinician about medical decisions'],
  doctorBody: [
    '本 App 中的任何数据、趋势图或信息均不构成医疗建议。所有与你健康相关的决定，请咨询你的主治医生或医疗专业人员。',
    'Data, trends, and information in this app are not medical advice. Discuss health decisions with your treating clinician or another qualified healthcare professional.',
  ],
  privacyTitle: ['数据隐私', 'Data privacy'],
  privacyBody: [
    '你上传的检验单图片和提取的数据仅用于向你展示个人检验记录。你可以随时删除报告或注销账号。',
    'Uploaded report images and extracted data are used to show your personal records. You can delete reports or your account at any time.',
  ],
  agreementPrefix: [
    '点击「我已了解，开始使用」即表示你已阅读并同意',
    'By tapping “I understand and agree,” you confirm that you have read and accepted the',
  ],
  agreementJoin: ['和', 'and'],
  agreementSuffix: ['的全部内容。', '.'],
  accept: ['我已了解，开始使用', 'I Understand and Agree'],
} as const
