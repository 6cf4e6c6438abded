import { useCallback, useEffect, useState } from 'react'
import { Pressable, StyleSheet, TextInput, View } from 'react-native'
import { alerts } from '@/platform/alerts'
import type { ReportItem } from '@/results/report-item'
import { AssignmentOption } from '@/review/destinations/assignment-option'
import {
  canSaveChoice,
  findChosenTrend,
  findCurrentChoice,
  isSameDestination,
} from '@/review/destinations/destination-choice'
import { describeCoreIndicator, describeTrend } from '@/review/destinations/destination-texts'
import { HighlightedName } from '@/review/destinations/highlighted-name'
import { resolveDestination } from '@/review/destinations/report-trends'
import {
  type TrendAssignmentChoice,
  trendAssignmentErrorCode,
} from '@/review/destinations/trend-choice'
import { useTrendSearch } from '@/review/destinations/use-trend-search'
import { BottomSheet } from '@/ui/bottom-sheet'
import { BrandSpinner } from '@/ui/brand-spinner'
import { isEnglish, t } from '@/ui/locale'
import { PrimaryButton } from '@/ui/primary-button'
import { SheetForm } from '@/ui/sheet-form'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import type { ReportCoreIndicatorTarget } from '@/user-metrics/core-indicator-targets'
import { loadUserMetricRepositorySnapshot } from '@/user-metrics/repository'
import {
  type ReportTrendOptions,
  resolveReportTrendOptions,
  shouldOfferDefaultNewTrend,
} from '@/user-metrics/trend-destinations'
import { normalizeTrendSearchText } from '@/user-metrics/trend-search'

interface DestinationChoiceProps {
  item: ReportItem
  /** The lines of its report. */
  paper?: readonly ReportItem[]
  /** The trend that the line is on or will join, as its row names it. */
  trendName?: string
  /** The series that a saved result is on. */
  currentMetricId?: string | null
  /** The line may be left to the app, as long as its report is being reviewed. */
  allowAutomatic?: boolean
  onClose: () => void
  onSave: (choice: TrendAssignmentChoice) => Promise<void>
  loadRepositorySnapshot?: typeof loadUserMetricRepositorySnapshot
}

interface TrendAssignmentDrawerProps extends Omit<DestinationChoiceProps, 'item'> {
  visible: boolean
  item?: ReportItem | null
  onDismiss?: () => void
}

/** Where a result shall go: a trend that there is, a built-in indicator, or a new trend. */
export function TrendAssignmentDrawer({
  visible,
  item,
  onDismiss,
  ...props
}: TrendAssignmentDrawerProps) {
  return (
    <BottomSheet
      visible={visible && Boolean(item)}
      onClose={props.onClose}
      onDismiss={onDismiss}
      sheetStyle={styles.sheet}
    >
      {item && <DestinationChoice {...props} key={item.id} item={item} />}
    </BottomSheet>
  )
}

function DestinationChoice({
  item,
  paper = NO_LINES,
  trendName,
  currentMetricId = null,
  allowAutomatic = false,
  onClose,
  onSave,
  loadRepositorySnapshot = loadUserMetricRepositorySnapshot,
}: DestinationChoiceProps) {
  const { options, hasFailed, retry } = useTrendOptions(
    item,
    paper,
    currentMetricId,
    loadRepositorySnapshot,
  )
  const isLoading = !options && !hasFailed
  const targets = options?.targets ?? NO_TARGETS
  const { typed, setTyped, isSearching, found } = useTrendSearch(item, targets)
  const current = findCurrentChoice(item, currentMetricId)
  const [selection, setSelection] = useState<TrendAssignmentChoice | null>(current)
  const { isSaving, save } = useSaving(onSave, onClose)

  const currentTrend = findChosenTrend(current, options)
  const startsTrend =
    current.mode === 'new' || (current.mode === 'automatic' && options?.willCreate === true)
  const currentName =
    current.mode === 'new'
      ? current.newMetricName
      : (currentTrend?.displayName ?? trendName ?? options?.displayName ?? item.rawName)
  const keepsCurrent = isSameDestination(selection, current, options)
  const canSave = canSaveChoice(selection, allowAutomatic)

  function enterQuery(text: string) {
    setTyped(text)
    setSelection(text.trim() ? null : current)
  }

  function labelSave() {
    if (!canSave || !selection) return t('reportDetail.pickTrendFirst')
    if (keepsCurrent) return t('reportDetail.keepCurrentAssignment')
    const core = found?.catalogTargets.find((one) => isChosen(one, selection))
    const name =
      selection.mode === 'new'
        ? selection.newMetricName
        : core
          ? nameOfIndicator(core)
          : findChosenTrend(selection, options)?.displayName
    return name ? t('reportDetail.assignToIndicator', { name }) : t('common.save')
  }
  const newName = item.rawName.trim()
  const offersNew =
    found !== null &&
    (options !== null || hasFailed) &&
    shouldOfferDefaultNewTrend({
      defaultName: newName,
      currentName,
      currentWillCreate: startsTrend,
      targets,
    })
  const isNothingFound =
    found !== null && found.localTargets.length === 0 && found.catalogTargets.length === 0

  return (
    <>
      <SheetForm
        style={[styles.scroll, isSearching && styles.results]}
        contentStyle={styles.choices}
        head={
          <View>
            <Text role="heading" style={styles.title}>
              {t('reportDetail.chooseDestinationTitle')}
            </Text>
            <Text style={styles.intro}>
              {t('reportDetail.chooseDestinationIntro', {
                name: item.rawName,
                value: item.resultRaw || '—',
                unit: item.unitRaw ?? '',
              })}
            </Text>
          </View>
        }
      >
        {!isSearching && (
          <AssignmentOption
            variant="current"
            eyebrow={t('reportDetail.currentCompact')}
            {...sayTitle(
              startsTrend ? t('reportDetail.createTrend', { name: currentName }) : currentName,
            )}
            meta={
              currentTrend
                ? describeTrend(currentTrend, true)
                : t(isLoading ? 'reportDetail.trendLoading' : 'reportDetail.autoOrganized')
            }
            selected={keepsCurrent}
            onPress={() => setSelection(current)}
          />
        )}
        <TextInput
          aria-label={t('reportDetail.destinationSearchPlaceholder')}
          placeholder={t('reportDetail.destinationSearchPlaceholder')}
          placeholderTextColor={C.inkMute}
          value={typed}
          onChangeText={enterQuery}
          autoCapitalize="none"
          autoCorrect={false}
          enterKeyHint="search"
          style={styles.search}
        />
        {!isSearching && <Text style={styles.hint}>{t('reportDetail.destinationSearchHint')}</Text>}
        {isLoading && isSearching && (
          <View style={styles.state}>
            <BrandSpinner size="small" />
            <Text style={styles.hint}>{t('reportDetail.trendLoading')}</Text>
          </View>
        )}
        {hasFailed && (
          <View style={styles.state}>
            <Text role="alert" style={[styles.hint, styles.failure]}>
              {t('reportDetail.personalTrendLoadFailed')}
            </Text>
            <Pressable role="button" onPress={retry} style={styles.retry}>
              <Text style={styles.retryLabel}>{t('common.retry')}</Text>
            </Pressable>
          </View>
        )}
        {found && found.localTargets.length > 0 && (
          <Text style={styles.group}>{t('reportDetail.existingTrendGroup')}</Text>
        )}
        {found?.localTargets.map((target) => (
          <AssignmentOption
            key={target.metricId}
            title={nameWithAbbreviation(target.displayName, target.abbreviation, found.query)}
            accessibilityTitle={target.displayName}
            meta={describeTrend(target, target === currentTrend)}
            selected={
              selection?.mode === 'existing' && target === findChosenTrend(selection, options)
            }
            onPress={() =>
              setSelection({
                mode: 'existing',
                targetMetricId: target.metricId,
                targetGroupId: target.groupId,
                targetStableKey: target.stableTargetKey,
              })
            }
          />
        ))}
        {found && found.catalogTargets.length > 0 && (
          <Text style={styles.group}>{t('reportDetail.coreIndicatorGroup')}</Text>
        )}
        {found?.catalogTargets.map((target) => (
          <AssignmentOption
            key={target.id}
            title={nameWithAbbreviation(nameOfIndicator(target), target.abbreviation, found.query)}
            accessibilityTitle={nameOfIndicator(target)}
            badge={t('reportDetail.coreMetricBadge')}
            meta={describeCoreIndicator(target)}
            selected={isChosen(target, selection)}
            onPress={() => setSelection({ mode: 'core', indicator: target.selectedCandidate })}
          />
        ))}
        {isNothingFound && options && (
          <View style={styles.nothing}>
            <Text style={styles.nothingTitle}>{t('reportDetail.trendSearchEmptyTitle')}</Text>
            <Text style={styles.hint}>
              {t('reportDetail.destinationSearchEmptyBody', { query: found.query })}
            </Text>
          </View>
        )}
        {offersNew && (
          <>
            <Text style={styles.group}>{t('reportDetail.noSuitableDestination')}</Text>
            <AssignmentOption
              variant="new"
              {...sayTitle(t('reportDetail.createPersonalTrend', { name: newName }))}
              meta={t('reportDetail.createTrendHint')}
              selected={selection?.mode === 'new'}
              onPress={() => setSelection({ mode: 'new', newMetricName: newName })}
            />
          </>
        )}
        {found && allowAutomatic && current.mode !== 'automatic' && (
          <AssignmentOption
            {...sayTitle(t('reportDetail.restoreAutomatic'))}
            selected={selection?.mode === 'automatic'}
            onPress={() => setSelection({ mode: 'automatic' })}
          />
        )}
      </SheetForm>
      <PrimaryButton
        label={labelSave()}
        disabled={!canSave || isSaving}
        loading={isSaving}
        onPress={() => (keepsCurrent ? onClose() : void save(selection))}
      />
    </>
  )
}

const NO_LINES: readonly ReportItem[] = []
const NO_TARGETS: ReportTrendOptions['targets'] = []

/** The trends that the line may join, whatever it was told before. */
function useTrendOptions(
  item: ReportItem,
  paper: readonly ReportItem[],
  currentMetricId: string | null,
  loadSnapshot: typeof loadUserMetricRepositorySnapshot,
) {
  const [attempt, setAttempt] = useState(0)
  const [result, setResult] = useState<{ options: ReportTrendOptions | null } | null>(null)
  useEffect(() => {
    let isWanted = true
    const settle = (options: ReportTrendOptions | null) => {
      if (isWanted) setResult({ options })
    }
    const undecided: ReportItem = {
      ...item,
      trendAssignmentMode: 'automatic',
      trendTargetMetricId: null,
      trendNewMetricName: null,
    }
    loadSnapshot()
      .then((snapshot) =>
        resolveDestination(undecided, paper, (line) =>
          resolveReportTrendOptions(line, snapshot, currentMetricId),
        ),
      )
      .then(settle, () => settle(null))
    return () => {
      isWanted = false
    }
  }, [attempt, item, paper, currentMetricId, loadSnapshot])
  const retry = useCallback(() => {
    setResult(null)
    setAttempt((count) => count + 1)
  }, [])
  return { options: result?.options ?? null, hasFailed: result?.options === null, retry }
}

/** A choice that could not be saved stays, to be tried again. */
function useSaving(onSave: DestinationChoiceProps['onSave'], onClose: () => void) {
  const [isSaving, setIsSaving] = useState(false)
  async function save(choice: TrendAssignmentChoice | null) {
    if (!choice) return
    setIsSaving(true)
    try {
      await onSave(
        choice.mode === 'new' ? { ...choice, newMetricName: choice.newMetricName.trim() } : choice,
      )
      onClose()
    } catch (error) {
      const isGone = trendAssignmentErrorCode(error) === 'INDICATOR_NOT_COMPATIBLE'
      void alerts.show(
        t(isGone ? 'reportDetail.coreNoLongerCompatibleTitle' : 'userMetrics.cannotReassign'),
        t(isGone ? 'reportDetail.coreNoLongerCompatibleBody' : 'userMetrics.unsafeReassign'),
      )
    } finally {
      setIsSaving(false)
    }
  }
  return { isSaving, save }
}

const sayTitle = (title: string) => ({ title, accessibilityTitle: title })

function nameOfIndicator(target: ReportCoreIndicatorTarget) {
  return isEnglish() ? target.displayNameEn : target.displayNameZh
}

function isChosen(target: ReportCoreIndicatorTarget, selection: TrendAssignmentChoice | null) {
  return selection?.mode === 'core' && target.indicatorIds.includes(selection.indicator.indicatorId)
}

function nameWithAbbreviation(name: string, abbreviation: string | null, query: string) {
  const isSaid =
    !abbreviation || normalizeTrendSearchText(name).includes(normalizeTrendSearchText(abbreviation))
  return <HighlightedName text={isSaid ? name : `${name} (${abbreviation})`} query={query} />
}

const styles = StyleSheet.create({
  sheet: { maxHeight: '90%', paddingHorizontal: L.space.xl },
  title: { ...T.sectionTitle, color: C.ink },
  intro: { ...T.bodySm, marginTop: L.space.xs, lineHeight: 19, color: C.inkSoft },
  scroll: { marginBottom: L.space.md },
  // As high as the sheet may be, so that it stands still while the results come and go.
  results: { flexBasis: 2000 },
  choices: { gap: L.space.md, paddingBottom: 0 },
  search: {
    ...T.body,
    fontSize: 16,
    minHeight: 48,
    paddingHorizontal: L.space.lg,
    borderWidth: 1,
    borderColor: C.lineStrong,
    borderRadius: L.radius.pill,
    backgroundColor: C.paper,
    color: C.ink,
    outlineOffset: -2,
  },
  hint: { ...T.caption, flexShrink: 1, lineHeight: 18, color: C.inkSoft },
  failure: { color: C.coralText },
  state: { flexDirection: 'row', alignItems: 'center', gap: L.space.sm },
  retry: { justifyContent: 'center', minHeight: L.touchMin, paddingHorizontal: L.space.md },
  retryLabel: { ...T.bodyMed, color: C.sageDeep },
  group: { ...T.compactTitle, marginTop: L.space.xs, color: C.inkSoft },
  nothing: { gap: L.space.xs, paddingVertical: L.space.lg },
  nothingTitle: { ...T.rowTitle, color: C.ink },
})
