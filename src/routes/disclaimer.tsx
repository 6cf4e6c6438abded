export { DisclaimerScreen as default } from '@/shell/disclaimer-screen'
