export { LegalDocScreen as default } from '@/account/legal-doc-screen'
