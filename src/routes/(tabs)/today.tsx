export { TodayScreen as default } from '@/check-in/today/today-screen'
