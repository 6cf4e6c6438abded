import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/** The softly green ground of the pictures. */
function ArtPanel({ children }: { children: ReactNode }) {
  return (
    <View aria-hidden style={styles.panel}>
      {children}
    </View>
  )
}

const RECORD_TYPES = [
  { title: '用药方案', subtitle: '按原日期补记', color: C.coral, shift: 0 },
  { title: '就诊记录', subtitle: '复诊信息和检查', color: C.sky, shift: 14 },
  { title: '症状记录', subtitle: '感受和附图', color: C.sage, shift: 4 },
]

/** What can be written down with an earlier date. */
export function RecordTypesArt() {
  return (
    <ArtPanel>
      <Text style={styles.label}>补记历史</Text>
      {RECORD_TYPES.map(({ title, subtitle, color, shift }) => (
        <View
          key={title}
          style={[styles.card, styles.row, { marginLeft: shift, marginRight: 14 - shift }]}
        >
          <View style={[styles.bar, { backgroundColor: color }]} />
          <View style={styles.words}>
            <Text style={styles.title}>{title}</Text>
            <Text style={styles.caption}>{subtitle}</Text>
          </View>
          <Text style={styles.plus}>＋</Text>
        </View>
      ))}
    </ArtPanel>
  )
}

/** A medical record turns into a plan. */
export function MedicationPlanArt() {
  return (
    <ArtPanel>
      <View style={styles.card}>
        <View style={styles.row}>
          <Text style={[styles.title, styles.words]}>门诊病历</Text>
          <Text style={styles.caption}>6 月 18 日</Text>
        </View>
        <View style={styles.rule} />
        <Text style={styles.caption}>处方用药</Text>
        <Text style={styles.text}>{'羟氯喹 0.2\u00a0g\u3000·\u3000醋酸泼尼松 5\u00a0mg'}</Text>
      </View>
      <View style={styles.link}>
        <View style={styles.thread} />
        <View style={styles.row}>
          <View style={styles.dot} />
          <Text style={styles.label}>已自动加入</Text>
        </View>
      </View>
      <View style={styles.card}>
        <View style={styles.row}>
          <Text style={[styles.title, styles.words]}>用药方案</Text>
          <Text style={styles.tag}>时间线</Text>
        </View>
        <Text style={styles.text}>{'羟氯喹\u3000·\u3000醋酸泼尼松'}</Text>
      </View>
    </ArtPanel>
  )
}

const WRITTEN_FORMS = [
  ['24小时尿蛋白', '中文变体'],
  ['24H m-P', '报告缩写'],
  ['Urine protein, 24\u00a0h', '英文写法'],
]

/** Several written forms of one lab value become one indicator. */
export function RepairArt() {
  return (
    <ArtPanel>
      <View>
        <View style={styles.sheetBehind} />
        <View style={styles.sheet}>
          <View style={[styles.row, styles.heading]}>
            <Text style={[styles.label, styles.words]}>缩写、变体与上下文</Text>
            <Text style={styles.tag}>归一完成</Text>
          </View>
          <View style={styles.row}>
            <View style={styles.forms}>
              {WRITTEN_FORMS.map(([name, kind]) => (
                <View key={name}>
                  <Text style={styles.form}>{name}</Text>
                  <Text style={styles.micro}>{kind}</Text>
                </View>
              ))}
            </View>
            <Text style={styles.plus}>→</Text>
            <View style={styles.joined}>
              <Text style={styles.micro}>统一指标</Text>
              <Text style={styles.joinedName}>24小时尿总蛋白</Text>
              <Text style={styles.micro}>同一条趋势</Text>
            </View>
          </View>
        </View>
      </View>
      <View style={styles.disc}>
        <Svg width={16} height={16} viewBox="0 0 16 16">
          <Path
            d="M8 0.5C8.6 5.2 10.8 7.4 15.5 8 10.8 8.6 8.6 10.8 8 15.5 7.4 10.8 5.2 8.6 0.5 8 5.2 7.4 7.4 5.2 8 0.5Z"
            fill={C.paper}
          />
        </Svg>
      </View>
    </ArtPanel>
  )
}

const styles = StyleSheet.create({
  panel: {
    gap: L.space.md,
    marginTop: L.space.md,
    padding: L.space.xl,
    borderRadius: 26,
    backgroundImage: `linear-gradient(135deg, ${C.sageSoft}, ${C.paper})`,
  },
  label: { ...T.labelCjk, color: C.sageDeep },
  card: {
    gap: L.space.sm,
    padding: L.space.lg,
    borderRadius: L.radius.softCard,
    backgroundColor: C.paper,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: L.space.md },
  bar: { width: 4, height: 30, borderRadius: 2 },
  words: { flex: 1, gap: 2 },
  title: { ...T.rowTitle, fontWeight: '600', color: C.ink },
  caption: { ...T.caption, color: C.inkSoft },
  text: { ...T.bodySm, color: C.ink },
  plus: { ...T.body, color: C.inkMute },
  rule: { height: StyleSheet.hairlineWidth, backgroundColor: C.lineStrong },
  link: { gap: L.space.xs, marginVertical: -L.space.xs, paddingLeft: L.space.xl },
  thread: { width: 1.5, height: 16, marginLeft: 3, backgroundColor: C.sageMid },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: C.sage },
  tag: {
    ...T.labelCjk,
    paddingVertical: 2,
    paddingHorizontal: L.space.sm,
    borderRadius: L.radius.pill,
    overflow: 'hidden',
    color: C.sageDeep,
    backgroundColor: C.sageSoft,
  },
  sheetBehind: {
    ...StyleSheet.absoluteFill,
    borderRadius: L.radius.softCard,
    backgroundColor: C.paperWarm,
    transform: [{ translateX: 14 }, { rotate: '4deg' }],
  },
  sheet: {
    gap: L.space.md,
    padding: L.space.lg,
    borderRadius: L.radius.softCard,
    backgroundColor: C.paper,
    transform: [{ rotate: '-2deg' }],
  },
  heading: { paddingRight: L.space.md },
  forms: { flex: 1, gap: L.space.sm },
  form: { ...T.compactTitle, color: C.ink },
  micro: { ...T.micro, color: C.inkSoft },
  joined: {
    flex: 1,
    gap: L.space.xxs,
    padding: L.space.md,
    borderRadius: L.radius.control,
    backgroundColor: C.sageSoft,
  },
  joinedName: { ...T.compactTitle, color: C.sageDeep },
  disc: {
    position: 'absolute',
    top: 10,
    right: 10,
    alignItems: 'center',
    justifyContent: 'center',
    width: 32,
    height: 32,
    borderRadius: 16,
    backgroundColor: C.sage,
  },
})
