export { SummaryScreen as default } from '@/shell/summary-screen'
