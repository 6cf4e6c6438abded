export { MedsScreen as default } from '@/medications/medication-list-screen'
