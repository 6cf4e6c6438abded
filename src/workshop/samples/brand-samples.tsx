/*
 * Shows the look of the app as a gallery: brand marks, waiting states, motion, screen headers,
 * colours and type. `BrandSamples` stacks the sections, and nearly all of them are built from
 * `Group`, a titled row that wraps, and `Sample`, one piece above its label. Most of it is static.
 * The motion section alone holds state, a single switch that sets its animated pieces going.
 */
import stickerBlob from '@assets/images/sticker-blob.png'
import { type ReactNode, useState } from 'react'
import { Image, Pressable, StyleSheet, View } from 'react-native'
import { BrandLoading } from '@/ui/brand-loading'
import { BrandSpinner } from '@/ui/brand-spinner'
import { ButterflyMark } from '@/ui/butterfly-mark'
import { CompletionCheck } from '@/ui/completion-check'
import { useCompletionReplay } from '@/ui/completion-replay'
import { FloatView } from '@/ui/float-view'
import { LeafSprig } from '@/ui/leaf-sprig'
import { PillCelebration } from '@/ui/pill-celebration'
import { PillPopView } from '@/ui/pill-pop-view'
import { RiseInView, staggerDelay } from '@/ui/rise-in-view'
import { ScreenHeader } from '@/ui/screen-header'
import { SelectionMotion } from '@/ui/selection-motion'
import { SoftGlow } from '@/ui/soft-glow'
import { TabIconMotion } from '@/ui/tab-icon-motion'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/** Colours, type, the brand, what moves, and the head of a screen. */
export function BrandSamples() {
  // Colours and type are read from the token objects themselves, so a token added there appears
  // here without a change. In the type lines `styles.type` comes last, and its colour and width
  // win over those of the token. The sample text mixes Latin letters, Chinese characters and
  // figures, to show how they sit together in one style.
  return (
    <View style={styles.page}>
      <Brand />
      <Waiting />
      <Motion />
      <Headers />
      <Group title="Colours">
        {Object.entries(C).map(([name, colour]) => (
          <Sample key={name} label={name}>
            <View style={[styles.swatch, { backgroundColor: colour }]} />
          </Sample>
        ))}
      </Group>
      <Group title="Type">
        {Object.entries(T).map(([name, style]) => (
          <Text key={name} style={[style, styles.type]}>
            {name} 狼疮 128.5
          </Text>
        ))}
      </Group>
    </View>
  )
}

/**
 * Pieces are shown at set sizes and also without a size, which brings out their own defaults. The
 * glow is put before the butterfly in its box so that the mark is painted over it. The four
 * stickers are one picture, told apart by their tint alone.
 */
function Brand() {
  return (
    <>
      <Group title="ButterflyMark">
        {[20, 24, 42, 96, 200].map((size) => (
          <Sample key={size} label={`${size}`}>
            <ButterflyMark size={size} />
          </Sample>
        ))}
        <Sample label="flutter">
          <ButterflyMark anim="flutter" />
        </Sample>
        <Sample label="breathe">
          <ButterflyMark anim="breathe" />
        </Sample>
        <Sample label="one colour">
          <ButterflyMark size={40} wing={C.sageMid} wingLo={C.sageMid} />
        </Sample>
      </Group>
      <Group title="LeafSprig, SoftGlow, sticker-blob">
        <Sample label="130">
          <LeafSprig />
        </Sample>
        <Sample label="70, sageMid, 0.4">
          <LeafSprig size={70} color={C.sageMid} opacity={0.4} />
        </Sample>
        <Sample label="opaque">
          <LeafSprig opacity={1} />
        </Sample>
        <Sample label="glow of 200">
          <View style={styles.glowBox}>
            <SoftGlow size={200} />
            <ButterflyMark size={72} />
          </View>
        </Sample>
        {['#2F855E', '#6FAF90', '#C79149', '#E08A6E'].map((colour) => (
          <Sample key={colour} label={colour}>
            <Image source={stickerBlob} tintColor={colour} style={styles.sticker} />
          </Sample>
        ))}
      </Group>
    </>
  )
}

/**
 * The list of sizes holds `undefined` on purpose, to show the spinner without a size. Such an
 * entry needs a fallback for its key ('none') and its label ('no size'). `as const` keeps 'small'
 * and 'large' as literal types; as plain strings they would be too wide for a prop that takes
 * named sizes.
 */
function Waiting() {
  // The retry sample needs a handler to be passed, but pressing it has no effect here.
  const nothing = () => {}
  return (
    <>
      <Group title="BrandSpinner">
        {(['small', undefined, 22, 'large', 64] as const).map((size) => (
          <Sample key={size ?? 'none'} label={`${size ?? 'no size'}`}>
            <BrandSpinner size={size} />
          </Sample>
        ))}
        <Sample label="paper">
          <View style={styles.button}>
            <BrandSpinner size={22} color={C.paper} />
          </View>
        </Sample>
      </Group>
      <Group title="BrandLoading">
        <View style={styles.screen}>
          <BrandLoading markSize={120} />
        </View>
        <View style={styles.screen}>
          <BrandLoading label="正在登录…" />
        </View>
        <View style={styles.screen}>
          <BrandLoading label="Something went wrong" onRetry={nothing} />
        </View>
      </Group>
    </>
  )
}

/**
 * One switch drives the whole group, in three ways. Some pieces take `active` as a prop and move
 * when it changes, others are mounted anew through their key, and the celebration plays on what
 * `useCompletionReplay` makes of the switch. `FloatView` depends on none of these and gets just a
 * duration.
 */
function Motion() {
  const [active, setActive] = useState(false)
  const replays = useCompletionReplay(active)
  // `RiseInView` and `CompletionCheck` are given no flag to play on. Their wrappers use `active`
  // as key instead: going from "false" to "true", or back, makes React discard the old views and
  // mount new ones, so their entrance runs again on each press. Without the key they would be seen
  // just once. `staggerDelay` gives the four tiles their delays by position.
  return (
    <Group title="Motion: press to turn on and off, and to play again">
      <Pressable role="switch" aria-checked={active} onPress={() => setActive(!active)}>
        <Text style={styles.button}>{active ? 'On' : 'Off'}</Text>
      </Pressable>
      <Sample label="FloatView">
        <FloatView duration={3000}>
          <Tile />
        </FloatView>
      </Sample>
      <Sample label="RiseInView">
        <View key={`${active}`} style={styles.row}>
          {[0, 1, 2, 3].map((index) => (
            <RiseInView key={index} delay={staggerDelay(index)}>
              <Tile />
            </RiseInView>
          ))}
        </View>
      </Sample>
      <Sample label="TabIconMotion">
        <TabIconMotion active={active}>
          <Tile />
        </TabIconMotion>
      </Sample>
      <Sample label="PillPopView">
        <PillPopView active={active}>
          <Tile />
        </PillPopView>
      </Sample>
      <Sample label="SelectionMotion">
        <SelectionMotion active={active}>
          <Tile />
        </SelectionMotion>
      </Sample>
      <Sample label="CompletionCheck">
        <View key={`${active}`}>
          <CompletionCheck />
          <CompletionCheck label="Saved" />
          <CompletionCheck label={null} />
        </View>
      </Sample>
      <Sample label="PillCelebration">
        <View style={styles.party}>
          <Tile />
          <PillCelebration play={replays} />
        </View>
      </Sample>
    </Group>
  )
}

/**
 * Covers the combinations of back button, subtitle and side content. The long title comes twice:
 * once beside a text action with the header's own line limit, and once with two lines allowed
 * between a leading tile and a spinner. The last two headers are a pair for comparison, one with
 * an empty subtitle and one with none.
 */
function Headers() {
  const long = 'A title that is far too long to stand on one line of a narrow phone'
  return (
    <Group title="ScreenHeader">
      <View style={styles.wide}>
        <ScreenHeader title="Chevron alone" />
        <ScreenHeader title="用药" backLabel="返回" subtitle="A subtitle of one line" />
        <ScreenHeader
          title={long}
          backLabel="返回"
          right={<Text style={T.metricsAction}>Save</Text>}
        />
        <ScreenHeader
          title={long}
          titleNumberOfLines={2}
          hideBack
          leading={<Tile />}
          right={<BrandSpinner />}
          subtitle={<BrandSpinner size="small" color={C.inkMute} />}
        />
        <ScreenHeader title="Empty subtitle keeps its line" hideBack subtitle="" />
        <ScreenHeader title="No subtitle" hideBack />
      </View>
    </Group>
  )
}

/**
 * A neutral block for the pieces that need something to move or to hold. It may stand below its
 * users, because they read it when they render, after the module has been evaluated.
 */
const Tile = () => <View style={styles.tile} />

/**
 * The title takes the full width of the wrapping row, which pushes the children onto the lines
 * beneath it.
 */
function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.group}>
      <Text style={[T.sectionTitle, styles.wide]}>{title}</Text>
      {children}
    </View>
  )
}

/**
 * Items stand on a common bottom edge in a `Group`, so the labels of small and large samples line
 * up.
 */
function Sample({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.sample}>
      {children}
      <Text style={styles.label}>{label}</Text>
    </View>
  )
}

/**
 * `button` is used on a `Text` and on a `View`. Its `color` matters just for the text; the spinner
 * inside the `View` is given its colour as a prop.
 */
const styles = StyleSheet.create({
  page: { gap: 36, padding: 20 },
  group: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', gap: 16 },
  wide: { width: '100%', color: C.ink },
  row: { flexDirection: 'row', gap: 6 },
  sample: { alignItems: 'center', gap: 8 },
  label: { ...T.micro, color: C.inkSoft },
  swatch: {
    width: 64,
    height: 40,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: L.radius.chip,
  },
  type: { width: '100%', color: C.ink },
  glowBox: { width: 200, height: 200, alignItems: 'center', justifyContent: 'center' },
  sticker: { width: 46, height: 46 },
  button: { padding: 12, borderRadius: 14, color: C.paper, backgroundColor: C.sage },
  screen: { width: 340, height: 420, overflow: 'hidden', borderRadius: 22 },
  tile: { width: 36, height: 36, borderRadius: 12, backgroundColor: C.sageMid },
  party: { width: 160, height: 150, alignItems: 'center', justifyContent: 'center' },
})
