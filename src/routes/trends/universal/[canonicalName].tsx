export { UniversalTrendScreen as default } from '@/trends/universal/universal-trend-screen'
