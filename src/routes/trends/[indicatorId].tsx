export { IndicatorTrendScreen as default } from '@/trends/indicator-trend-screen'
