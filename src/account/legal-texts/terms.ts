export const termsTexts = {
  zh: {
    title: '用户协议',
    effectiveDate: '生效日期：2026 年 8 月 24 日',
    intro: [
      '欢迎使用 Orivane。本协议由你与 {{maker}} 订立，适用于你对本 App 的使用。',
      '请仔细阅读其中关于医疗免责、数据删除和责任限制的内容。',
    ],
    sections: [
      {
        title: '1. 重要医疗免责声明',
        important: true,
        bullets: [
          'Orivane 帮你保存和整理检验结果、用药、症状和就诊记录，方便你与医生沟通。',
          'Orivane 不做诊断，不预测病情，也不提供用药建议。',
          '治疗方案请与医生一起决定。',
          '症状有变化时，请及时就医。',
        ],
      },
      {
        title: '2. 协议接受与变更',
        body: [
          '接受本协议需要具备完全民事行为能力。未成年人请由监护人阅读并同意后，在监护人陪同下使用。',
          '我们可能更新本协议。有重大变更时，会在 App 内公告。',
        ],
      },
      {
        title: '3. 账号与删除',
        bullets: [
          '在所有平台上，都用邮箱验证码登录。能收到验证码的人就能登录你的账号，请保管好你的邮箱。',
          '你可以随时在「我的」里删除账号。服务器上的账号数据会一并删除，无法恢复。',
          '只退出登录时，账号和记录都会保留。',
        ],
      },
      {
        title: '4. 你的内容',
        body: ['你上传和记录的内容归你所有。我们只为提供 App 的功能而处理它们。'],
      },
      {
        title: '5. 可接受使用',
        bullets: [
          '不要上传违法内容，或与健康记录无关的内容。',
          '不要对 App 或服务进行反向工程。',
          '不要用机器人或脚本批量调用服务。',
          '不要冒充他人，也不要攻击服务。',
        ],
      },
      {
        title: '6. 知识产权',
        body: ['本 App 的软件、设计、文字、图标和整理好的指标库归 {{maker}} 所有。'],
      },
      {
        title: '7. 责任限制',
        important: true,
        bullets: [
          '我们不保证 App 没有错误，也不保证它始终可用。',
          '保存识别结果前，请你对照纸质报告核对。',
          '你根据 App 里的信息作出的健康决定，我们不承担责任。法律规定不能免除的责任除外。',
        ],
      },
      {
        title: '8. 联系方式',
        body: ['对本协议有疑问，请写信到 {{supportEmail}}。'],
      },
    ],
  },
  en: {
    title: 'Terms of Use',
    effectiveDate: 'Effective August 4, 2026',
    intro: [
      'Welcome to Orivane. These terms are an agreement between you and {{maker}} and apply to your use of the app.',
      'Please read the parts about the medical disclaimer, data deletion, and liability with care.',
    ],
    sections: [
      {
        title: '1. Important medical disclaimer',
        important: true,
        bullets: [
          'Orivane helps you keep and organize lab results, medications, symptoms, and visits, so that you can discuss them with your doctor.',
          'Orivane does not diagnose, predict the course of a disease, or give medication advice.',
          'Make treatment decisions together with your doctor.',
          'Seek care promptly when your symptoms change.',
        ],
      },
      {
        title: '2. Acceptance and changes',
        body: [
          'You must have the legal capacity to accept these terms. For a minor, a parent or guardian must read and accept them and help the minor use the app.',
          'We may update these terms. We announce material changes in the app.',
        ],
      },
      {
        title: '3. Accounts and deletion',
        bullets: [
          'On every platform, you sign in with an email code. Anyone who receives the code can sign in to your account, so keep your mailbox safe.',
          'You can delete your account on the Me tab at any time. The account’s data on our server is deleted with it and cannot be recovered.',
          'If you only log out, your account and records are kept.',
        ],
      },
      {
        title: '4. Your content',
        body: [
          'What you upload and record belongs to you. We process it only to provide the app’s functions.',
        ],
      },
      {
        title: '5. Acceptable use',
        bullets: [
          'Do not upload anything unlawful or unrelated to health records.',
          'Do not reverse engineer the app or the service.',
          'Do not use bots or scripts to call the service in bulk.',
          'Do not impersonate others or attack the service.',
        ],
      },
      {
        title: '6. Intellectual property',
        body: [
          'The app’s software, design, texts, icons, and curated indicator library belong to {{maker}}.',
        ],
      },
      {
        title: '7. Limitation of liability',
        important: true,
        bullets: [
          'We do not promise that the app is free of errors or always available.',
          'Check recognized results against the paper report before you save them.',
          'We are not liable for health decisions that you base on information in the app, except where the law does not allow this exclusion.',
        ],
      },
      {
        title: '8. Contact',
        body: ['If you have questions about these terms, write to {{supportEmail}}.'],
      },
    ],
  },
} as const
