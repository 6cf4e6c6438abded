export const privacyMode = {
  title: ['隐私模式', 'Privacy Mode'],
  offSubtitle: ['已关闭 · 通知显示具体内容', 'Off · Notifications show details'],
  onSubtitle: [
    '通知使用隐晦文案，不显示医疗详情',
    'Notifications use discreet wording without medical details',
  ],
  medicationTitle: ['日常提醒', 'Daily Reminder'],
  medicationBody: [
    '现在有一项日常安排，打开查看。',
    'It is time for one of your daily plans. Open to view.',
  ],
  refillTitle: ['准备提醒', 'Preparation Reminder'],
  refillBody: [
    '有一项常用物品需要提前准备，打开查看。',
    'A commonly used item needs to be prepared soon. Open to view.',
  ],
  visitTitle: ['日程提醒', 'Schedule Reminder'],
  visitBody: ['近期有一项安排，记得提前准备。', 'An upcoming plan needs a little preparation.'],
  settingFailedTitle: ['设置未保存', 'Setting Not Saved'],
  settingFailedBody: [
    '暂时无法更新隐私模式，请稍后重试。',
    'Privacy Mode could not be updated. Try again later.',
  ],
  reminderRefreshFailedTitle: ['隐私模式已更新', 'Privacy Mode Updated'],
  reminderRefreshFailedBody: [
    '部分系统提醒暂未重建，下次打开 App 时会自动重试。',
    'Some system reminders could not be rebuilt yet. The app will retry the next time it opens.',
  ],
} as const
