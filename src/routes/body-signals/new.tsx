export { UnbuiltScreen as default } from '@/shell/unbuilt-screen'
