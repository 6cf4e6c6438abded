export { UploadScreen as default } from '@/capture/upload-tab/upload-screen'
