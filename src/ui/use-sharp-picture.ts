import { useEffect, useState } from 'react'
import { files } from '@/platform/files'
import { fitsInMemory, paintableSize } from '@/platform/picture-area'
import { pictures } from '@/platform/pictures'
import type { PictureSize } from '@/platform/pictures.types'
import { useViewUri } from '@/ui/use-view-uri'

interface SharpPicture {
  /** Of the picture itself; null where it can't be told. */
  size: PictureSize | null
  /** What an image view shows; null where there is no room for the copy that it needs. */
  uri: string | null
}

/**
 * A picture for image views in which small print is to be read. They need `resizeMethod="none"`: by itself Android
 * decodes a file no larger than its view. It would end the app over a picture that doesn't fit in memory, so that one
 * is shown as a reduced copy, which goes with the screen. Null until it is there.
 */
export function useSharpPicture(source: string | null): SharpPicture | null {
  const [found, setFound] = useState<{ source: string; picture: SharpPicture } | null>(null)
  useEffect(() => {
    if (!source) return
    let isWanted = true
    const preparing = prepare(source)
    void preparing.then((picture) => {
      if (isWanted) setFound({ source, picture })
    })
    return () => {
      isWanted = false
      void preparing.then(async ({ uri }) => {
        // What can't be removed now goes at the next start.
        if (uri && uri !== source) await files.remove(uri).catch(() => {})
      })
    }
  }, [source])
  const picture = found?.source === source ? found.picture : null
  const uri = useViewUri(picture && picture.uri)
  if (!picture || (picture.uri && !uri)) return null
  return { size: picture.size, uri }
}

async function prepare(source: string): Promise<SharpPicture> {
  const size = await pictures.measure(source).catch(() => null)
  if (!size || fitsInMemory(size)) return { size, uri: source }
  const maxWidth = paintableSize(size).width
  const copy = await pictures.toJpeg(source, { quality: 0.9, maxWidth }).catch(() => null)
  return { size, uri: copy && copy.uri }
}
