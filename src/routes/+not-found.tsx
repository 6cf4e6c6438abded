export { OpenToday as default } from '@/shell/open-today'
