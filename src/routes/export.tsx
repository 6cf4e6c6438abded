export { ExportScreen as default } from '@/export/screen/export-screen'
