export { TimelineScreen as default } from '@/timeline/timeline-screen'
