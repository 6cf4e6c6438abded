import type { FlashListProps } from '@shopify/flash-list'

export type LongListParts = Pick<
  FlashListProps<unknown>,
  'CellRendererComponent' | 'renderScrollComponent'
>

/** What a long list is built of; on a phone its own parts will do. */
export const LONG_LIST_PARTS: LongListParts = {}
