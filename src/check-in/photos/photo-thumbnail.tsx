import type { ComponentProps } from 'react'
import { LegacyCompatibleImage } from '@/store/legacy-compatible-image'

interface PhotoThumbnailProps extends Omit<ComponentProps<typeof LegacyCompatibleImage>, 'uri'> {
  /** Without an id before it is saved. */
  photo: { id?: string; uri: string; thumbUri: string | null }
}

/** A photo of a day, from its small file where it has one. */
export const PhotoThumbnail = ({ photo, ...view }: PhotoThumbnailProps) => (
  <LegacyCompatibleImage
    {...view}
    uri={photo.thumbUri ?? photo.uri}
    table="photos"
    id={photo.id}
    field={photo.thumbUri === null ? 'uri' : 'thumb_uri'}
  />
)
