import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import {
  acknowledgeLabHistoryRepairNotice,
  startLabHistoryRepair,
} from '@/lab-repair/repair-coordinator'
import { OutcomeMark, ProgressBar, SecondaryButton } from '@/lab-repair/repair-parts'
import { completionCopy, progressOf } from '@/lab-repair/repair-words'
import { MedicationPlanArt, RecordTypesArt, RepairArt } from '@/lab-repair/update-intro-art'
import { IntroPage } from '@/onboarding/intro-page'
import { useOnboardingLayout } from '@/onboarding/use-onboarding-layout'
import { backButton } from '@/platform/back-button'
import {
  isRepairOffered,
  type LabHistoryRepairUiState,
  useLabHistoryRepair,
} from '@/reports/repair-state'
import { ButterflyMark } from '@/ui/butterfly-mark'
import { PrimaryButton } from '@/ui/primary-button'
import { ScrollView } from '@/ui/scroll-view'
import { SoftGlow } from '@/ui/soft-glow'
import { Text } from '@/ui/text'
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
  {
    Art: RepairArt,
    title: '把旧记录整理到新方式',
    text: '为让历史趋势和今后新增记录使用同一套归类方式，需要先校对已保存的检验单。只调整项目归属，不改原始结果、单位、日期和报告文字。',
  },
]
const LAST_FEATURE = 1

interface UpdateIntroScreenProps {
  /** Takes the screen away, and opens the trends where the person asks for them. */
  onDone: (target?: 'trends') => Promise<void>
  /** Of the account whose reports may be repaired; without one the screen only tells what is new. */
  userId?: string | null
}

/** Shows people who come from an earlier version what is new, and offers to repair their earlier lab reports. */
export function UpdateIntroScreen({ onDone, userId = null }: UpdateIntroScreenProps) {
  const repair = useLabHistoryRepair()
  const [start, setStart] = useState<'asked' | 'failed' | null>(null)
  const [outcome, setOutcome] = useState<LabHistoryRepairUiState | null>(null)
  // It stays in view while its notice is being closed.
  if (repair.completionPending && repair !== outcome) setOutcome(repair)
  const { isBusy, finish } = useFinish(onDone)

  async function beginRepair() {
    if (!userId || repair.isBlocking) return
    setStart('asked')
    await startLabHistoryRepair(userId).catch(() => setStart('failed'))
  }

  if (outcome && !repair.isPersistent) {
    return <Outcome outcome={outcome} userId={userId} isBusy={isBusy} onFinish={finish} />
  }
  if (start || repair.isPersistent) {
    return (
      <Work
        hasFailed={start === 'failed' && !repair.isPersistent}
        isBusy={isBusy}
        onRetry={() => void beginRepair()}
        onLeave={() => void finish()}
      />
    )
  }
  return (
    <News
      showsRepair={userId !== null}
      isBusy={isBusy}
      onBegin={() => void beginRepair()}
      onLeave={() => void finish()}
    />
  )
}

/** The way out of the screen; after a failure it can be tried again. */
function useFinish(onDone: UpdateIntroScreenProps['onDone']) {
  const [isBusy, setBusy] = useState(false)
  async function finish(target?: 'trends', first?: () => Promise<void>) {
    setBusy(true)
    try {
      await first?.()
      await onDone(target)
    } catch {
      // The screen stands as before.
    }
    setBusy(false)
  }
  return { isBusy, finish }
}

interface NewsProps {
  showsRepair: boolean
  isBusy: boolean
  onBegin: () => void
  onLeave: () => void
}

/** What is new, page by page; where a repair is offered, the last page is about that. */
function News({ showsRepair, isBusy, onBegin, onLeave }: NewsProps) {
  const repair = useLabHistoryRepair()
  const [position, setPosition] = useState<number | null>(null)
  useEffect(() => {
    if (position !== null)
      return backButton.subscribe(() => setPosition(position > 0 ? position - 1 : null))
  }, [position])

  const isUnknown = showsRepair && !repair.availabilityResolved
  const isOffered = showsRepair && isRepairOffered(repair) && repair.repairScope === 'all'
  const count = isUnknown || isOffered ? PAGES.length : PAGES.length - 1
  // An offer may be withdrawn while its page is open.
  const page = position === null ? undefined : PAGES[Math.min(position, count - 1)]
  if (position === null || !page) return <Hello onContinue={() => setPosition(0)} />

  const shown = PAGES.indexOf(page)
  const isOffer = shown > LAST_FEATURE
  const isLast = shown === count - 1
  const leaveLabel = isLast ? '开始使用' : '下一步'
  const goOn = isLast ? onLeave : () => setPosition(shown + 1)
  return (
    <IntroPage
      head={
        <>
          <Text style={styles.head}>本次更新</Text>
          <Text style={styles.head}>{`${shown + 1} / ${count}`}</Text>
        </>
      }
      count={count}
      position={shown}
      buttonLabel={isOffer ? '开始重新校对' : leaveLabel}
      isBusy={isBusy}
      disabled={shown === LAST_FEATURE && isUnknown}
      onPress={isOffer ? onBegin : goOn}
      note={isOffer ? '开始后可在后台继续' : undefined}
    >
      <page.Art />
      <Text role="heading" style={styles.title}>
        {page.title}
      </Text>
      <Text style={styles.text}>{page.text}</Text>
      {isOffer && (
        <View style={styles.count}>
          <View style={styles.words}>
            <Text style={styles.caption}>需要校对</Text>
            <Text style={styles.reports}>{`${repair.totalReports} 张检验单`}</Text>
          </View>
          <Text style={styles.caption}>后台自动完成</Text>
        </View>
      )}
    </IntroPage>
  )
}

function Hello({ onContinue }: { onContinue: () => void }) {
  return (
    <MarkPage
      mark={<Butterfly size={92} anim="breathe" />}
      title={'以前的记录，\n也能放进时间线'}
      text={'现在可以补记过去的用药、就诊和症状记录；\n已上传病历里的用药信息也会自动整理进去。'}
    >
      <PrimaryButton label="看看新功能" onPress={onContinue} />
    </MarkPage>
  )
}

const STAGES: Record<string, string> = {
  primary: '正在分析检验单',
  verification: '正在二次核对',
  finalizing: '正在整理修复结果',
}

interface WorkProps {
  hasFailed: boolean
  isBusy: boolean
  onRetry: () => void
  onLeave: () => void
}

/** The repair under way. Nobody has to wait for it, nor for a service that can't be reached. */
function Work({ hasFailed, isBusy, onRetry, onLeave }: WorkProps) {
  const repair = useLabHistoryRepair()
  const { count, share } = progressOf(repair)
  return (
    <MarkPage
      mark={<Butterfly size={88} anim="flutter" />}
      title={hasFailed ? '暂时无法开始' : '正在重新校对'}
      text={'用新的识别方式，把你存过的检验单\n再认一遍。'}
      more={
        <View style={styles.progress}>
          <View style={styles.row}>
            <Text style={styles.stage}>{STAGES[repair.processingStage] ?? '历史检验单'}</Text>
            <Text style={styles.number}>{count ?? '准备中'}</Text>
          </View>
          <ProgressBar share={share} />
          <Text style={[styles.caption, styles.centred]}>
            {hasFailed || repair.phase === 'failed'
              ? '整理暂时没有开始，原有记录没有改变。'
              : '可信结果会自动应用，未完成的报告保持原样。\n原始结果、单位和日期不会改变。'}
          </Text>
        </View>
      }
    >
      {hasFailed && <PrimaryButton label="重新尝试" disabled={isBusy} onPress={onRetry} />}
      <SecondaryButton label="在后台继续" disabled={isBusy} onPress={onLeave} />
    </MarkPage>
  )
}

interface OutcomeProps {
  outcome: LabHistoryRepairUiState
  userId: string | null
  isBusy: boolean
  onFinish: (target?: 'trends', first?: () => Promise<void>) => Promise<void>
}

function Outcome({ outcome, userId, isBusy, onFinish }: OutcomeProps) {
  const { kind, title, body } = completionCopy(outcome)
  const closeNotice = async () => {
    if (userId) await acknowledgeLabHistoryRepairNotice(userId)
  }
  return (
    <MarkPage
      mark={<OutcomeMark isWhole={kind === 'full'} />}
      title={title}
      text={kind === 'none' ? '本次没有报告可以安全应用，原有记录未作任何改变。' : body}
    >
      {kind !== 'none' && (
        <PrimaryButton
          label="查看趋势"
          disabled={isBusy}
          onPress={() => void onFinish('trends', closeNotice)}
        />
      )}
      <SecondaryButton
        label="知道了"
        disabled={isBusy}
        onPress={() => void onFinish(undefined, closeNotice)}
      />
    </MarkPage>
  )
}

interface MarkPageProps {
  mark: ReactNode
  title: string
  text: string
  more?: ReactNode
  /** The buttons at its foot. */
  children: ReactNode
}

/** A page with a mark in its middle. */
function MarkPage({ mark, title, text, more, children }: MarkPageProps) {
  const insets = useSafeAreaInsets()
  const { ctaSafeGap } = useOnboardingLayout()
  return (
    <ScrollView
      overScrollMode="never"
      style={styles.screen}
      contentContainerStyle={[
        styles.markPage,
        { paddingTop: insets.top + L.space.xxl, paddingBottom: insets.bottom + ctaSafeGap },
      ]}
    >
      <View style={styles.greeting}>
        <View style={styles.mark}>{mark}</View>
        <Text role="heading" style={[styles.title, styles.centred]}>
          {title}
        </Text>
        <Text style={[styles.text, styles.centred]}>{text}</Text>
        {more}
      </View>
      <View style={styles.buttons}>{children}</View>
    </ScrollView>
  )
}

function Butterfly(props: { size: number; anim: 'breathe' | 'flutter' }) {
  return (
    <>
      <SoftGlow size={230} />
      <ButterflyMark {...props} />
    </>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: C.cream },
  markPage: {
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
  buttons: { gap: L.space.md },
  head: { ...T.caption, color: C.inkSoft },
  title: { ...T.screenTitle, marginTop: L.space.xxl, lineHeight: 35, color: C.ink },
  text: { ...T.body, marginTop: L.space.md, lineHeight: 24, color: C.inkSoft },
  centred: { textAlign: 'center' },
  count: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.md,
    marginVertical: L.space.xl,
    padding: L.space.lg,
    borderRadius: L.radius.softCard,
    backgroundColor: C.sageSoft,
  },
  words: { flex: 1, gap: L.space.xxs },
  caption: { ...T.caption, lineHeight: 18, color: C.inkSoft },
  reports: { ...T.cardTitle, color: C.sageDeep },
  progress: { gap: L.space.md, marginTop: L.space.xxl },
  row: {
    flexDirection: 'row',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: L.space.md,
  },
  stage: { ...T.bodyMed, color: C.ink },
  number: { ...T.mono, color: C.inkSoft },
})
