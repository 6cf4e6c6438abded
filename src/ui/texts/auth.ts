import { SAMPLE_EMAIL } from '@/platform/build-settings'

export const auth = {
  title: ['Orivane', 'Orivane'],
  tagline: ['做时间的朋友', 'Be friends with time'],
  welcome: [
    '陪你把每一天的身体感受，\n慢慢记成一条清晰的线。',
    'Turn each day’s symptoms and results\ninto a clearer picture over time.',
  ],
  emailLogin: ['用邮箱验证码登录', 'Sign in with Email Code'],
  emailEntryTitle: ['输入邮箱', 'Enter Your Email'],
  emailEntrySub: [
    '我们会发一封带验证码的邮件给你，用它登录，不会用于任何推广。',
    'We’ll email you a sign-in code. We won’t use your address for marketing.',
  ],
  emailPlaceholder: [SAMPLE_EMAIL, SAMPLE_EMAIL],
  getCode: ['获取验证码', 'Get Code'],
  spamHint: [
    '没收到邮件时，记得看一下垃圾邮件文件夹。',
    'If it doesn’t arrive, check your spam folder.',
  ],
  codeTitle: ['输入验证码', 'Enter the Code'],
  codeSentTo: ['已发送至 {{target}}', 'Sent to {{target}}'],
  verifyContinue: ['验证并继续', 'Verify and Continue'],
  resendCountdown: ['{{seconds}}s 后可重新发送', 'Resend in {{seconds}}s'],
  resendAction: ['重新发送验证码', 'Resend Code'],
  verifying: ['正在验证…', 'Verifying…'],
  emailSendFailed: ['验证码发送失败', 'Couldn’t Send Code'],
  codeInvalidTitle: ['验证码无效', 'Invalid Code'],
  codeInvalidBody: [
    '验证码不正确或已过期，请重新输入或获取新验证码。',
    'The code is incorrect or expired. Enter it again or request a new code.',
  ],
  verifyFailed: ['暂时无法完成验证', 'Couldn’t Verify'],
  updateFirst: ['请更新 App 后重试。', 'Update the app and try again.'],
  agreementPrefix: ['登录即表示你同意', 'By signing in, you agree to the'],
  terms: ['用户协议', 'Terms of Use'],
  privacy: ['隐私政策', 'Privacy Policy'],
  sessionEndedTitle: ['请重新登录', 'Please Sign In Again'],
  sessionEndedBody: [
    '这次登录已经失效。这台设备上的记录还在，用同一个账号登录后就能继续使用。',
    'Your sign-in is no longer valid. The records on this device are still here: sign in with the same account to go on.',
  ],
  tryAgain: ['请稍后重试。', 'Please try again later.'],
} as const
