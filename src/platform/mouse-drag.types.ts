import type { ComponentRef } from 'react'
import type { ScrollView } from 'react-native'

/** A mouse that moves what lies under it with its button held, as a finger does. */
export interface MouseDrag {
  /** Lets it scroll a view sideways. The returned function ends it. */
  subscribe(view: Pick<ComponentRef<typeof ScrollView>, 'getScrollableNode'>): () => void
}
