import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { MedicationPlanArt, RecordTypesArt } from '@/lab-repair/update-intro-art'
import { IntroPage } from '@/onboarding/intro-page'
import { useOnboardingLayout } from '@/onboarding/use-onboarding-layout'
import { backButton } from '@/platform/back-button'
import { ButterflyMark } from '@/ui/butterfly-mark'
import { PrimaryButton } from '@/ui/primary-button'
import { SoftGlow } from '@/ui/soft-glow'
import { C, L, T } from '@/ui/tokens'

const PAGES = [
  {
    Art: RecordTypesArt,
    title: '以前的记录，\n现在也能放进时间线',
    text: '用药方案、就诊记录和症状记录，都可以按原来的日期补记；已上传的病历也会一起整理。',
  },
  {
    Art: MedicationPlanArt,
    title: '上传过的病历，\n药物也会记下来',
    text: '病历中识别到的用药信息，会自动新增为用药方案。以后可以在时间线里补充或编辑。',
  },
]

/** Shows people who come from an earlier version what is new. */
export function UpdateIntroScreen({ onDone }: { onDone: () => Promise<void> }) {
  const [position, setPosition] = useState<number | null>(null)
  const [isBusy, setBusy] = useState(false)
  useEffect(() => {
    if (position !== null)
      return backButton.subscribe(() => setPosition(position > 0 ? position - 1 : null))
  }, [position])
  const page = position === null ? undefined : PAGES[position]
  if (position === null || !page) return <Hello onContinue={() => setPosition(0)} />

  const isLast = position === PAGES.length - 1
  async function finish() {
    setBusy(true)
    await onDone().catch(() => {})
    setBusy(false)
  }
  return (
    <IntroPage
      head={
        <>
          <Text style={styles.head}>本次更新</Text>
          <Text style={styles.head}>{`${position + 1} / ${PAGES.length}`}</Text>
        </>
      }
      count={PAGES.length}
      position={position}
      buttonLabel={isLast ? '开始使用' : '下一步'}
      isBusy={isBusy}
      onPress={isLast ? () => void finish() : () => setPosition(position + 1)}
    >
      <page.Art />
      <Text role="heading" style={styles.title}>
        {page.title}
      </Text>
      <Text style={styles.text}>{page.text}</Text>
    </IntroPage>
  )
}

function Hello({ onContinue }: { onContinue: () => void }) {
  const insets = useSafeAreaInsets()
  const { ctaSafeGap } = useOnboardingLayout()
  return (
    <ScrollView
      overScrollMode="never"
      style={styles.screen}
      contentContainerStyle={[
        styles.hello,
        { paddingTop: insets.top + L.space.xxl, paddingBottom: insets.bottom + ctaSafeGap },
      ]}
    >
      <View style={styles.greeting}>
        <View style={styles.mark}>
          <SoftGlow size={230} />
          <ButterflyMark size={92} anim="breathe" />
        </View>
        <Text role="heading" style={[styles.title, styles.centred]}>
          {'以前的记录，\n也能放进时间线'}
        </Text>
        <Text style={[styles.text, styles.centred]}>
          {'现在可以补记过去的用药、就诊和症状记录；\n已上传病历里的用药信息也会自动整理进去。'}
        </Text>
      </View>
      <PrimaryButton label="看看新功能" onPress={onContinue} />
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: C.cream },
  hello: {
    flexGrow: 1,
    alignSelf: 'center',
    justifyContent: 'space-between',
    gap: L.space.xxl,
    width: '100%',
    maxWidth: 430,
    paddingHorizontal: 28,
  },
  greeting: { flexGrow: 1, justifyContent: 'center' },
  mark: { alignItems: 'center', justifyContent: 'center', height: 150, marginBottom: L.space.lg },
  head: { ...T.caption, color: C.inkSoft },
  title: { ...T.screenTitle, marginTop: L.space.xxl, lineHeight: 35, color: C.ink },
  text: { ...T.body, marginTop: L.space.md, lineHeight: 24, color: C.inkSoft },
  centred: { textAlign: 'center' },
})
