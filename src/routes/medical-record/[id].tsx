export { MedicalRecordScreen as default } from '@/timeline/papers/medical-record-screen'
