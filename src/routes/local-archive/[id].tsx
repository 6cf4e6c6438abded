export { LocalImageArchiveDetailScreen as default } from '@/capture/image-archives/detail-screen'
