import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { UploadPreview } from '@/capture/upload-tab/upload-preview'
import { ReportImageViewer } from '@/reports/photos/report-image-viewer'
import { LegacyCompatibleImage, useLegacyImageUri } from '@/store/legacy-compatible-image'
import { t } from '@/ui/locale'
import { ScrollView } from '@/ui/scroll-view'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface MaterialPreviewPaneProps {
  preview: UploadPreview
  /** Leads to the paper's own screen. */
  onOpen: () => void
}

/** A paper to read beside the list; it is corrected on its own screen. */
export function MaterialPreviewPane({ preview, onOpen }: MaterialPreviewPaneProps) {
  const { title, date, status, fields } = preview
  return (
    <View style={styles.pane}>
      <View style={styles.header}>
        <View style={styles.words}>
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
          <Text style={styles.note}>{`${date} · ${status}`}</Text>
        </View>
        <Pressable role="button" onPress={onOpen} style={styles.open}>
          <Text style={styles.openLabel}>{t('uploadPreview.open')}</Text>
        </Pressable>
      </View>
      <ScrollView overScrollMode="never" contentContainerStyle={styles.content}>
        <PreviewImage {...preview} />
        <Text role="heading" style={styles.heading}>
          {t('uploadPreview.content')}
        </Text>
        {fields.map(([label, value]) => (
          <View key={label}>
            <Text style={styles.note}>{label}</Text>
            <Text selectable style={styles.value}>
              {value}
            </Text>
          </View>
        ))}
        {fields.length === 0 && (
          <Text style={styles.note}>{`${status} · ${t('uploadPreview.noContent')}`}</Text>
        )}
      </ScrollView>
    </View>
  )
}

function PreviewImage({ imageUri, place }: Pick<UploadPreview, 'imageUri' | 'place'>) {
  const { uri, hasFailed, noteFailure } = useLegacyImageUri(imageUri)
  const [isViewing, setViewing] = useState(false)
  if (!uri || hasFailed) {
    return (
      <Text style={styles.note}>
        {t(uri ? 'uploadPreview.imageError' : 'uploadPreview.noImage')}
      </Text>
    )
  }
  return (
    <>
      <Pressable
        role="button"
        aria-label={t('uploadPreview.zoom')}
        onPress={() => setViewing(true)}
      >
        <View style={styles.image}>
          <LegacyCompatibleImage
            {...place}
            uri={imageUri}
            resizeMode="contain"
            onError={noteFailure}
            style={StyleSheet.absoluteFill}
          />
        </View>
        <Text style={styles.zoomHint}>{t('uploadPreview.zoomHint')}</Text>
      </Pressable>
      <ReportImageViewer visible={isViewing} imageUrl={uri} onClose={() => setViewing(false)} />
    </>
  )
}

const styles = StyleSheet.create({
  pane: { flex: 1, alignSelf: 'center', width: '100%', maxWidth: L.responsive.readingMax },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.md,
    paddingBottom: L.space.md,
    borderBottomWidth: 1,
    borderBottomColor: C.line,
  },
  words: { flex: 1, gap: L.space.xxs },
  title: { ...T.sectionTitle, color: C.ink },
  note: { ...T.bodySm, lineHeight: 20, color: C.inkSoft },
  open: { justifyContent: 'center', minHeight: L.touchMin, paddingHorizontal: L.space.md },
  openLabel: { ...T.bodyMed, color: C.sageDeep },
  content: { gap: L.space.lg, paddingVertical: L.space.lg },
  image: {
    overflow: 'hidden',
    height: L.responsive.reportPreviewHeight,
    borderRadius: L.radius.softCard,
    backgroundColor: C.paperWarm,
  },
  zoomHint: { ...T.caption, marginTop: L.space.xs, textAlign: 'center', color: C.inkAffordance },
  heading: { ...T.cardTitle, color: C.ink },
  value: { ...T.body, marginTop: L.space.xxs, lineHeight: 22, color: C.ink },
})
