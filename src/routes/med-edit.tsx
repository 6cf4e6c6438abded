export { MedEditScreen as default } from '@/medications/medication-editor-screen'
