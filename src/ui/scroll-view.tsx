import type { ComponentProps, Ref } from 'react'
import {
  FlatList as SystemFlatList,
  type FlatListProps,
  ScrollView as SystemScrollView,
} from 'react-native'

/** While a field has the focus, the system's own lets the first press only close the keyboard. */
export const ScrollView = (props: ComponentProps<typeof SystemScrollView>) => (
  <SystemScrollView keyboardShouldPersistTaps="handled" {...props} />
)

/** What a `ref` of one holds. */
export type FlatList<Item> = SystemFlatList<Item>

export const FlatList = <Item,>(props: FlatListProps<Item> & { ref?: Ref<FlatList<Item>> }) => (
  <SystemFlatList keyboardShouldPersistTaps="handled" {...props} />
)
