export { RetiredDisplayGroupScreen as default } from '@/metrics/categories/retired-display-group-screen'
