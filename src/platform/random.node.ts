export { random } from '@/platform/random.web'
