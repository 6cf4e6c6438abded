export { GroupUserMetricConceptScreen as default } from '@/metrics/manage/merge-screen'
