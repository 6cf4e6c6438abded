export { BodySignalsScreen as default } from '@/body-signals/signal-editor-screen'
