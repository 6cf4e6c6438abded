import { Pressable, StyleSheet, View } from 'react-native'
import { useServicePicture } from '@/account/service-picture'
import type { SyncImageState } from '@/reports/photos/sync-image'
import { SyncImageHint } from '@/reports/photos/sync-image-hint'
import type { ImagePlace } from '@/store/image-read-journal'
import { LegacyCompatibleImage, useLegacyImageUri } from '@/store/legacy-compatible-image'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface ReportOriginalPreviewProps {
  uri: string | null
  place?: ImagePlace
  syncState: SyncImageState['state']
  /** Says under the photo what a press does. */
  hint?: string
  height?: number
  onPress: () => void
}

/** The photo of a paper within the page, or why there is none. A press shows it large. */
export function ReportOriginalPreview({
  uri: storedUri,
  place,
  syncState,
  hint = t('uploadPreview.zoomHint'),
  height = L.responsive.reportPreviewHeight,
  onPress,
}: ReportOriginalPreviewProps) {
  const { uri, hasFailed, noteFailure } = useLegacyImageUri(storedUri)
  const picture = useServicePicture(uri)

  if (uri && !hasFailed) {
    return (
      <Pressable
        role="button"
        aria-label={t('uploadPreview.zoom')}
        onPress={onPress}
        style={styles.preview}
      >
        <View style={[styles.paper, { height }]}>
          <LegacyCompatibleImage
            {...place}
            uri={picture}
            resizeMode="contain"
            style={StyleSheet.absoluteFill}
            onError={noteFailure}
          />
        </View>
        <Text style={styles.hint}>{hint}</Text>
      </Pressable>
    )
  }
  if (syncState) return <SyncImageHint state={syncState} />
  return (
    <Text style={styles.hint}>
      {t(hasFailed ? 'uploadPreview.imageError' : 'uploadPreview.noImage')}
    </Text>
  )
}

const styles = StyleSheet.create({
  preview: { gap: L.space.sm },
  paper: {
    overflow: 'hidden',
    borderRadius: L.radius.input,
    backgroundColor: C.paperWarm,
  },
  hint: { ...T.bodySm, textAlign: 'center', color: C.inkSoft },
})
