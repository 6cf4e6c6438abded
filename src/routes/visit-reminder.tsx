export { VisitReminderScreen as default } from '@/medications/visit-reminder-screen'
