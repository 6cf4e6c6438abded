export { PersonalInfoScreen as default } from '@/export/personal-info/personal-info-screen'
