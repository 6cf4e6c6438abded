export { ReassignUserMetricScreen as default } from '@/metrics/manage/reassign-screen'
