export { CategoryDetailScreen as default } from '@/metrics/categories/category-detail-screen'
