import { files } from '@/platform/files'
import { holdsFile, imageExtension } from '@/reports/papers/image-files'
import { newId, nowISO } from '@/store/ids-and-times'

export interface CopiedImage {
  id: string
  imageUri: string
  createdAt: string
}

/** Copies pictures into the record's own directory: all of them or, when one can't be had, none. */
export async function copyImagesIn(
  userId: string,
  recordId: string,
  sourceUris: readonly string[],
): Promise<CopiedImage[]> {
  const directory = `${files.documentDirectory}manual-timeline-records/${userId}/${recordId}/`
  const createdAt = nowISO()
  const copies: CopiedImage[] = []
  try {
    for (const sourceUri of sourceUris) {
      if (!(await holdsFile(sourceUri))) throw new Error('MANUAL_TIMELINE_ATTACHMENT_UNREADABLE')
      const id = `manual-timeline-attachment-${newId()}`
      const extension = imageExtension(sourceUri.replace(/[?#].*$/s, '')).toLowerCase()
      const imageUri = `${directory}${id}.${extension}`
      copies.push({ id, imageUri, createdAt })
      await files.copy(sourceUri, imageUri)
      if (!(await holdsFile(imageUri))) throw new Error('MANUAL_TIMELINE_ATTACHMENT_COPY_FAILED')
    }
    return copies
  } catch (error) {
    await removeCopies(copies)
    throw error
  }
}

/** For pictures of a record that wasn't saved after all. */
export async function removeCopies(copies: readonly CopiedImage[]) {
  for (const { imageUri } of copies) {
    await files.remove(imageUri).catch(() => {
      // The failure that led here says more.
    })
  }
}
