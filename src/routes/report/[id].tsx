export { ReportScreen as default } from '@/review/report-screen'
