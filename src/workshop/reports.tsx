/*
 * Lays out the category marks, the edit modals, the image viewer and the table samples on one
 * page. The pictures for the viewer are made when the page mounts: one paper is drawn, written to
 * the cache directory and joined into a tall and a wide picture. Their names then turn into
 * buttons beside those of the two modals. One string of state says which surface is open, so two
 * are not visible at once.
 */
import { useLocalSearchParams } from 'expo-router'
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { drawPaper } from '@/dev-seed/ten-years/drawn-pictures'
import { files } from '@/platform/files'
import { pictures } from '@/platform/pictures'
import { ReportImageViewer } from '@/reports/photos/report-image-viewer'
import { type ReportCategory, reportCategoryLabel } from '@/results/report-category'
import { ReportCategoryMark } from '@/results/report-category-mark'
import { InfoEditModal } from '@/review/editors/info-edit-modal'
import { LocalObservationEditModal } from '@/review/editors/local-observation-edit-modal'
import { ScrollView } from '@/ui/scroll-view'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'
import {
  ReportTableSamples,
  sampleHead,
  sampleObservation,
} from '@/workshop/samples/report-table-samples'

/**
 * The type checks that these are known categories, not that the list is complete: a category added
 * to the union has to be added here by hand to show up.
 */
const categories: readonly ReportCategory[] = [
  'blood',
  'urine',
  'urine_protein',
  'biochemistry',
  'immunology',
  'thyroid',
  'autoantibody',
  'coagulation',
  'lab_report',
  'medical_record',
  'prescription',
  'procedure',
]

/** The pieces of the report screen in each of their states. */
export default function Reports() {
  return (
    <ScrollView style={styles.page} contentContainerStyle={styles.content}>
      <View style={styles.marks}>
        {categories.map((category) => (
          <View key={category} style={styles.mark}>
            <ReportCategoryMark category={category} />
            <ReportCategoryMark category={category} size={56} />
            <Text style={styles.text}>{reportCategoryLabel(category)}</Text>
          </View>
        ))}
      </View>
      <Surfaces />
      <ReportTableSamples />
    </ScrollView>
  )
}

/** A paper of 360 by 512, and others put together from it. */
async function makePhotos() {
  // The file must be written before the joins below, which refer to it by its path.
  const paper = `${files.cacheDirectory}paper.png`
  await files.writeBytes(paper, drawPaper('paper'))
  // Gives the place of one copy of the paper, in a column or in a row. Index 3 down lands at y = 3
  // * 512 = 1536, so four copies fill 360 by 2048. Index 2 across lands at x = 720, so three
  // copies fill 1080 by 512.
  const place = (index: number, across: boolean) => {
    const [x, y] = across ? [index * 360, 0] : [0, index * 512]
    return { uri: paper, x, y, width: 360, height: 512 }
  }
  const tall = await pictures.join(
    [0, 1, 2, 3].map((index) => place(index, false)),
    0.9,
  )
  const wide = await pictures.join(
    [0, 1, 2].map((index) => place(index, true)),
    0.9,
  )
  // The keys serve as button labels and as names for "?open=". Nothing here writes `none.png`; it
  // gives the viewer a picture that is not there.
  return { tall: tall.uri, wide: wide.uri, missing: `${files.cacheDirectory}none.png` }
}

/** Each opens by its button, or with the page by "?open=" and its name. */
function Surfaces() {
  const { open } = useLocalSearchParams<{ open?: string }>()
  const [opened, setOpened] = useState(open ?? '')
  const [photos, setPhotos] = useState<Record<string, string>>({})
  // `void` keeps the promise from being returned, since React would take a returned value for the
  // cleanup function. Until the photos arrive just 'head' and 'result' have buttons; with
  // "?open=tall" the viewer mounts already visible once they do.
  useEffect(() => void makePhotos().then(setPhotos), [])
  const close = () => setOpened('')
  return (
    <View style={styles.marks}>
      {['head', 'result', ...Object.keys(photos)].map((name) => (
        <Pressable key={name} role="button" onPress={() => setOpened(name)} style={styles.opener}>
          <Text style={styles.text}>{name}</Text>
        </Pressable>
      ))}
      <InfoEditModal
        visible={opened === 'head'}
        report={sampleHead}
        requireDate
        onSave={async () => true}
        onClose={close}
      />
      <LocalObservationEditModal
        visible={opened === 'result'}
        observation={opened === 'result' ? sampleObservation : null}
        onSave={async () => {
          // The rejection shows how the modal copes with a failed save, while the modal above has
          // its save succeed. `opened` is left as it was, so this page keeps the modal visible.
          throw new Error('Every save fails here')
        }}
        onAdjustTrend={close}
        onClose={close}
      />
      {Object.entries(photos).map(([name, uri]) => (
        <ReportImageViewer key={name} visible={opened === name} imageUrl={uri} onClose={close} />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { gap: 32, padding: 20 },
  marks: { flexDirection: 'row', flexWrap: 'wrap', gap: 16 },
  mark: { alignItems: 'center', gap: 8, width: 100 },
  text: { ...T.caption, color: C.ink },
  opener: { padding: 12, borderRadius: 12, backgroundColor: C.sageSoft },
})
