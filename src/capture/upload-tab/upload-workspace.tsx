import { StyleSheet, View } from 'react-native'
import { MaterialPreviewPane } from '@/capture/upload-tab/material-preview-pane'
import { PaperList, type PaperListProps } from '@/capture/upload-tab/paper-list'
import { previewPaper } from '@/capture/upload-tab/upload-preview'
import { useUploadWorkspace } from '@/capture/upload-tab/use-upload-workspace'
import { ReportDetailContent } from '@/review/report-detail-content'
import type { IpadWorkspaceLayout } from '@/ui/adaptive-layout'

interface UploadWorkspaceProps extends PaperListProps {
  layout: IpadWorkspaceLayout
  /** What is covered at the lower edge. */
  bottomSpace: number
  reload: () => void
}

/** The list with a paper beside it, where there is room for both. `onSelect` opens a paper's own screen. */
export function UploadWorkspace({
  layout,
  bottomSpace,
  reload,
  onSelect,
  ...list
}: UploadWorkspaceProps) {
  const { groups, cards } = list
  const { selection, visits, choose, host } = useUploadWorkspace({
    groups,
    openCard: cards.open,
    reload,
  })
  const preview = selection && previewPaper(groups, selection)
  return (
    <View
      style={[
        styles.panes,
        { width: layout.width, gap: layout.gap, paddingHorizontal: layout.padding },
      ]}
    >
      <PaperList
        {...list}
        selection={selection}
        onSelect={choose}
        style={[styles.list, { width: layout.listWidth }]}
      />
      <View
        key={visits}
        style={{ width: layout.previewWidth, paddingTop: 12, paddingBottom: bottomSpace }}
      >
        {selection?.kind === 'report' && (
          <ReportDetailContent embedded id={selection.id} {...host} />
        )}
        {preview && <MaterialPreviewPane preview={preview} onOpen={() => onSelect(selection)} />}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  panes: { flex: 1, flexDirection: 'row', alignSelf: 'center' },
  list: { flexGrow: 0 },
})
