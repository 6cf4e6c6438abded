export const visit = {
  oneWeek: ['1 周', '1 week'],
  twoWeeks: ['2 周', '2 weeks'],
  dayCount: ['{{count}} 天', '{{count}} days'],
  setup: ['设置下次复诊日期后可提醒', 'Set a follow-up date to enable reminders'],
  disabled: ['已关闭 · {{date}}', 'Off · {{date}}'],
  subtitle: ['提前 {{lead}} · {{time}}', '{{lead}} before · {{time}}'],
  reminderInDays: ['复诊还有 {{count}} 天 · {{place}}', 'Follow-up in {{count}} days · {{place}}'],
  prepare: ['请提前整理就诊记录', 'Prepare your visit records'],
  tomorrow: ['明天复诊 · 记得带上记录 PDF', 'Follow-up tomorrow · Remember your PDF record'],
  notificationTitle: ['复诊提醒', 'Follow-up Reminder'],
  medicationReminder: ['吃药提醒', 'Medication Reminder'],
  medicationBody: [
    '{{name}}{{strength}} · 每次 {{count}} 片',
    '{{name}}{{strength}} · {{count}} each time',
  ],
  injectionBody: [
    '{{name}}{{strength}} · 每次 {{count}} 支',
    '{{name}}{{strength}} · {{count}} each time',
  ],
  medicationBodyMore: ['等 {{count}} 种药', 'and {{count}} more'],
  medicationRefillReminder: ['补药提醒', 'Refill Reminder'],
  medicationRefillBody: [
    '{{name}}快用完了，记得补药',
    '{{name}} is running low. Remember to refill it.',
  ],
} as const
