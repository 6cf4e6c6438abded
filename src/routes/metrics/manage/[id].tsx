export { UserMetricGroupManagementScreen as default } from '@/metrics/manage/group-management-screen'
