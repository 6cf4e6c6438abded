export const appError = {
  title: ['页面暂时无法显示', 'This screen could not be displayed'],
  body: [
    '请重试一次。如果仍然出现，请完全关闭后重新打开 Orivane。',
    'Try again. If this keeps happening, fully close and reopen Orivane.',
  ],
  retry: ['重新尝试', 'Try Again'],
} as const
