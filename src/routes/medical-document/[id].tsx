export { MedicalDocumentScreen as default } from '@/timeline/papers/medical-document-screen'
