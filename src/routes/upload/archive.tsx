import { opensWith } from '@/capture/handed-over'
import { LocalImageArchiveCreateScreen } from '@/capture/image-archives/create-screen'

export default opensWith('/upload/archive', LocalImageArchiveCreateScreen)
