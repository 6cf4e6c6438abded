import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Svg, { Circle, G, Path, Rect } from 'react-native-svg'
import { isEnglish, t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/** Stands where nothing was sent in yet. */
export function UploadInvitation() {
  const { width, height } = useWindowDimensions()
  const size = height < 800 ? compact : regular
  const body = t('uploadScreen.emptyBody')
  return (
    <View style={[styles.invitation, { paddingTop: size.top }]}>
      <PaperHero height={size.hero} />
      <Text style={[styles.title, { marginTop: size.afterHero }]}>
        {t('uploadScreen.emptyTitlePrefix')}
        <Text style={styles.accent}>{t('uploadScreen.emptyTitleAccent')}</Text>
      </Text>
      {/* A narrow screen has no room for its first line, and would leave a single word on the second. */}
      <Text style={styles.body}>
        {width < 480 ? body.replace('\n', isEnglish() ? ' ' : '') : body}
      </Text>
      <Text style={[styles.supported, { marginTop: size.beforeChips }]}>
        {t('uploadScreen.supported')}
      </Text>
      <View style={styles.chips}>
        <Chip label={t('uploadScreen.labSheet')} />
        <Chip label={t('uploadScreen.medicalRecord')} />
        <Chip label={t('uploadScreen.otherMedicalDocument')} />
      </View>
    </View>
  )
}

const compact = { top: 8, hero: 164, afterHero: 18, beforeChips: 14 }
const regular = { top: 20, hero: 200, afterHero: 34, beforeChips: 24 }

function Chip({ label }: { label: string }) {
  return (
    <View style={styles.chip}>
      <View style={styles.dot} />
      <Text style={styles.chipLabel}>{label}</Text>
    </View>
  )
}

/** Lines of print in percent of the sheet's width, and whether one stands out. */
const printedLines: readonly [width: number, isMarked: boolean][] = [
  [70, true],
  [58, false],
  [76, true],
  [50, false],
  [80, false],
  [60, true],
]

/** Three sheets of paper, the front one read through. */
function PaperHero({ height }: { height: number }) {
  const sheet = { x: 44, y: 22, width: 112, height: 150, rx: 12, fill: C.paper, stroke: C.line }
  return (
    <Svg aria-hidden width={height} height={height} viewBox="0 0 200 200" fill="none">
      <Rect {...sheet} fill={C.sageSoft} transform="rotate(-6 100 100)" />
      <Rect {...sheet} fill={C.paperWarm} transform="rotate(4 100 100)" />
      <G transform="rotate(-1 100 100)">
        <Rect {...sheet} />
        <Rect x={58} y={38} width={34} height={9} rx={4.5} fill={C.sageMid} />
        {printedLines.map(([width, isMarked], index) => {
          const y = 64 + index * 16
          const end = 58 + width * 0.72
          return (
            <G key={index}>
              <Path
                d={`M58 ${y}H${end}`}
                stroke={isMarked ? C.coralTrace : C.line}
                strokeWidth={5}
                strokeLinecap="round"
              />
              {isMarked && <Circle cx={end + 11} cy={y} r={3.2} fill={C.coral} />}
            </G>
          )
        })}
      </G>
      <Circle cx={152} cy={160} r={19} fill={C.sage} stroke={C.cream} strokeWidth={4} />
      <Path
        d="M144 160.5l5.5 5.5 10.5-11"
        stroke={C.paper}
        strokeWidth={3.6}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  )
}

const styles = StyleSheet.create({
  invitation: { alignItems: 'center' },
  title: { ...T.sectionTitle, fontSize: 21, lineHeight: 31, textAlign: 'center', color: C.ink },
  accent: { color: C.sage },
  body: { ...T.bodySm, marginTop: 10, lineHeight: 21, textAlign: 'center', color: C.inkSoft },
  supported: { ...T.caption, marginBottom: 10, color: C.inkAffordance },
  chips: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: L.space.sm },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.xs,
    paddingHorizontal: L.space.md,
    paddingVertical: 7,
    borderRadius: L.radius.pill,
    backgroundColor: C.paper,
  },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: C.sage },
  chipLabel: { ...T.caption, color: C.inkSoft },
})
