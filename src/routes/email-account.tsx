export { EmailAccountScreen as default } from '@/account/email-account-screen'
