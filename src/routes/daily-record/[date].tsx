export { DailyRecordScreen as default } from '@/check-in/day/day-editor-screen'
