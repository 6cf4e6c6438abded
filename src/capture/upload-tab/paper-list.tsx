import { type FlatListProps } from 'react-native'
import { LostPhotoCard } from '@/capture/upload-tab/lost-photo-card'
import type { UploadGroup } from '@/capture/upload-tab/paper-groups'
import { UploadGroupCard } from '@/capture/upload-tab/upload-group-card'
import { UploadInvitation } from '@/capture/upload-tab/upload-invitation'
import type { UploadSelection } from '@/capture/upload-tab/upload-selection'
import type { OpenCards } from '@/capture/upload-tab/use-open-cards'
import { FlatList } from '@/ui/scroll-view'

export interface PaperListProps extends Pick<
  FlatListProps<UploadGroup>,
  'refreshing' | 'onRefresh' | 'style' | 'contentContainerStyle'
> {
  groups: UploadGroup[]
  cards: OpenCards
  selection?: UploadSelection | null
  onSelect: (paper: UploadSelection) => void
}

export function PaperList({
  groups,
  cards,
  selection = null,
  onSelect,
  ...scrolling
}: PaperListProps) {
  return (
    <FlatList
      {...scrolling}
      data={groups}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => (
        <UploadGroupCard
          group={item}
          isOpen={cards.isOpen(item)}
          onToggle={cards.toggle}
          selection={selection}
          onSelect={onSelect}
        />
      )}
      ListHeaderComponent={LostPhotoCard}
      ListEmptyComponent={UploadInvitation}
      overScrollMode="never"
      showsVerticalScrollIndicator={false}
    />
  )
}
