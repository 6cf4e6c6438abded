import { textsByName } from '@/ui/locale'
import { C } from '@/ui/tokens'

export const BUILT_IN_PHOTO_TAGS = [
  'rash',
  'joint',
  'mouth_ulcer',
  'urine',
  'medication',
  'other',
] as const

type BuiltInPhotoTag = (typeof BUILT_IN_PHOTO_TAGS)[number]

/** Those that a person is offered for a photo. */
export const OFFERED_PHOTO_TAGS = ['rash', 'joint', 'mouth_ulcer', 'urine', 'other'] as const

/** What a photo shows: one of the usual things, the person's own word, or one of their body signals by its id. */
export type PhotoTag = BuiltInPhotoTag | `custom:${string}` | `signal:${string}`

interface NamedSignal {
  id: string
  name: string
}

export const PHOTO_TAG_LABEL = textsByName<BuiltInPhotoTag | 'customSignal'>({
  rash: 'photoTags.rash',
  joint: 'photoTags.joint',
  mouth_ulcer: 'photoTags.mouthUlcer',
  urine: 'photoTags.urine',
  medication: 'photoTags.medication',
  other: 'photoTags.other',
  customSignal: 'photoTags.customSignal',
})

export const PHOTO_TAG_COLOR: Readonly<Record<BuiltInPhotoTag, string>> = {
  rash: C.coral,
  joint: C.amber,
  mouth_ulcer: C.coral,
  urine: C.sky,
  medication: C.sage,
  other: C.inkMute,
}

const OTHER_COLOURS = [
  '#8DB39A',
  '#B6C99F',
  '#BDB079',
  '#D9A04A',
  '#E69076',
  '#D27A8E',
  '#C8B0DC',
  '#7FA8C0',
  '#9CADB7',
  '#B89380',
] as const

export const MAX_TAG_LABEL_LENGTH = 12

export function isBuiltInPhotoTag(tag: string): tag is BuiltInPhotoTag {
  return (BUILT_IN_PHOTO_TAGS as readonly string[]).includes(tag)
}

export const photoSignalTag = (signalId: string): PhotoTag => `signal:${signalId}`

export const isCustomPhotoTag = (tag: string | null): tag is `custom:${string}` =>
  tag?.startsWith('custom:') ?? false

export function normalizeCustomPhotoTagLabel(label: string) {
  const text = label.trim().replace(/\s+/g, ' ').slice(0, MAX_TAG_LABEL_LENGTH)
  // The cut may leave a blank or half an emoji at the end.
  return text.replace(/[\s\uD800-\uDBFF]$/, '')
}

export function photoCustomTag(label: string): PhotoTag {
  const normalized = normalizeCustomPhotoTagLabel(label)
  return normalized ? `custom:${normalized}` : 'other'
}

/** The tag for what the person typed where "other" was proposed. */
export function photoOtherTagFromLabel(label: string): PhotoTag {
  return label.trim() === PHOTO_TAG_LABEL.other ? 'other' : photoCustomTag(label)
}

export function photoTagLabel(
  tag: string | null | undefined,
  customSignals: readonly NamedSignal[] = [],
) {
  if (!tag) return ''
  if (isBuiltInPhotoTag(tag)) return PHOTO_TAG_LABEL[tag]
  const [kind, rest] = splitAtColon(tag)
  if (kind === 'signal') {
    return customSignals.find(({ id }) => id === rest)?.name ?? PHOTO_TAG_LABEL.customSignal
  }
  return kind === 'custom' ? rest.trim() || PHOTO_TAG_LABEL.other : tag
}

/** The same for a tag on every screen and in every run. */
export function photoTagColor(tag: string | null | undefined): string {
  if (!tag) return C.inkMute
  if (isBuiltInPhotoTag(tag)) return PHOTO_TAG_COLOR[tag]
  let hash = 0
  for (let index = 0; index < tag.length; index++) {
    hash = (Math.imul(hash, 31) + tag.charCodeAt(index)) >>> 0
  }
  return OTHER_COLOURS[hash % OTHER_COLOURS.length]!
}

function splitAtColon(tag: string) {
  const colon = tag.indexOf(':')
  return [tag.slice(0, Math.max(0, colon)), tag.slice(colon + 1)] as const
}
