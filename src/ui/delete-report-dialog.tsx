import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import { DialogText } from '@/ui/center-dialog'
import { ConfirmDialog } from '@/ui/confirm-dialog'
import { DeleteIconMark } from '@/ui/delete-icon'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface DeleteReportDialogProps {
  visible: boolean
  reportName: string
  itemCount: number
  onClose: () => void
  onConfirm: () => Promise<unknown> | void
}

export function DeleteReportDialog({ reportName, itemCount, ...dialog }: DeleteReportDialogProps) {
  return (
    <ConfirmDialog
      {...dialog}
      icon={<DeleteIconMark size={26} />}
      title={t('dialogs.deleteReportTitle')}
      message={
        <>
          <DialogText>
            {t('dialogs.deleteReportBody', { name: reportName, count: itemCount })}
          </DialogText>
          <View style={styles.warning}>
            <WarningMark />
            <Text style={styles.warningText}>{t('dialogs.deleteReportWarning')}</Text>
          </View>
        </>
      }
      confirmLabel={t('dialogs.deleteReport')}
    />
  )
}

function WarningMark() {
  return (
    <Svg width={16} height={16} viewBox="0 0 16 16" style={styles.mark}>
      <Path
        d="M8 2.2 14.4 13.4H1.6Z"
        fill={C.amber}
        stroke={C.amber}
        strokeWidth={1.6}
        strokeLinejoin="round"
      />
      <Path d="M8 6.2V9.4" stroke={C.paper} strokeWidth={1.5} strokeLinecap="round" />
      <Circle cx={8} cy={11.6} r={0.9} fill={C.paper} />
    </Svg>
  )
}

const styles = StyleSheet.create({
  warning: {
    flexDirection: 'row',
    gap: 8,
    marginTop: 14,
    padding: 12,
    borderRadius: L.radius.control,
    backgroundColor: C.amberSoft,
  },
  mark: { marginTop: 1 },
  warningText: { ...T.caption, flex: 1, lineHeight: 18, color: C.amberText },
})
