export { LabCategoryScreen as default } from '@/metrics/categories/lab-category-screen'
