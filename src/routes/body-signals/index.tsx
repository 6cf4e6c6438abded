export { BodySignalsListScreen as default } from '@/body-signals/signal-list-screen'
