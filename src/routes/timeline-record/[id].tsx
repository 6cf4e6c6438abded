export { TimelineRecordScreen as default } from '@/timeline/record-editor/timeline-record-screen'
