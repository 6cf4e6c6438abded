import { files } from '@/platform/files'

/** Where pictures lie on their way through the app. Whoever holds one moves or removes it. */
export const LOOSE_PICTURES = `${files.cacheDirectory}pictures/`

/** Those of a run that ended on the way, which nobody holds any more. For the start, before anybody can have one. */
export const removeLoosePictures = () => files.remove(LOOSE_PICTURES)
