export { PhotoViewer as default } from '@/check-in/photos/photo-viewer-screen'
