import { apiClient, RELEASE_PATH } from '@/account/api-client'
import { readEntry } from '@/account/received'
import { alerts } from '@/platform/alerts'
import { appInfo } from '@/platform/app-info'
import { appState } from '@/platform/app-state'
import { clock } from '@/platform/clock'
import { keyValue } from '@/platform/key-value'
import { links } from '@/platform/links'
import { page } from '@/platform/page'
import {
  type AndroidOtaOutcome,
  checkAndroidOtaUpdate,
  noSmallUpdates,
} from '@/shell/small-updates'
import { isRecord } from '@/store/stored-json'
import { getAppLanguage, t } from '@/ui/locale'

export interface AndroidRelease {
  available: boolean
  latestVersionCode: number
  latestVersionName: string
  minimumSupportedVersionCode: number
  /** By language. */
  releaseNotes: Record<string, string>
  apkUrl: string
}

export type AndroidUpdateDecision =
  | { kind: 'unavailable' }
  | { kind: 'current' }
  | { kind: 'update'; critical: boolean; release: AndroidRelease }

type ManualUpdateOutcome =
  | { kind: 'apk'; decision: AndroidUpdateDecision }
  | { kind: 'ota-downloaded' }
  | { kind: 'current' | 'unavailable' }

export interface UpdateCheckOptions {
  /** The person asked, so the answer is shown whatever it is. */
  manual?: boolean
  /** The service refuses this version, so any update is a critical one. */
  forceCritical?: boolean
}

const dismissedKey = 'android_update_dismissed_version_v1'
const automaticEveryMs = 6 * 60 * 60 * 1000
const requestTimeoutMs = 2500

let lastCheck: { now: number; elapsedMs: number } | null = null
/** An alert that nobody asked for is on its way or open: a second one would only repeat it. */
let isInterrupting = false
/** Once told, the person is left in peace until they come back to the app another time. */
let isSilent = false

appState.subscribe((inForeground) => {
  if (!inForeground) isSilent = false
})

/** A browser gets the newest version with every load of the page. */
export function isWebsiteAndroidDistribution(): boolean {
  return appInfo.isPackage
}

export function currentAndroidVersionCode(): number | null {
  const code = Number(appInfo.buildNumber)
  return Number.isSafeInteger(code) && code > 0 ? code : null
}

export function decideAndroidUpdate(
  release: AndroidRelease,
  installed: number | null,
): AndroidUpdateDecision {
  if (!release.available || installed === null) return { kind: 'unavailable' }
  if (release.latestVersionCode <= installed) return { kind: 'current' }
  return { kind: 'update', critical: installed < release.minimumSupportedVersionCode, release }
}

/** Never fails; without `manual` it asks the service at most every six hours. */
export async function checkAndroidUpdate({
  manual,
  forceCritical,
}: UpdateCheckOptions): Promise<AndroidUpdateDecision> {
  if (!isWebsiteAndroidDistribution()) return { kind: 'unavailable' }
  if (!manual && lastCheck && passedSince(lastCheck) < automaticEveryMs) return { kind: 'current' }
  lastCheck = { now: clock.now(), elapsedMs: clock.elapsedMs() }
  try {
    const { data } = await apiClient.get(RELEASE_PATH, { timeout: requestTimeoutMs })
    const decision = decideAndroidUpdate(readRelease(data), currentAndroidVersionCode())
    return decision.kind === 'update' && forceCritical ? { ...decision, critical: true } : decision
  } catch {
    return { kind: 'unavailable' }
  }
}

function readRelease(received: unknown): AndroidRelease {
  const release = readEntry<AndroidRelease>(received, {
    texts: ['latestVersionName'],
    words: ['apkUrl'],
    numbers: ['latestVersionCode', 'minimumSupportedVersionCode'],
  })
  const notes = isRecord(release.releaseNotes) ? release.releaseNotes : {}
  return { ...release, releaseNotes: readEntry(notes, { texts: Object.keys(notes) }) }
}

/** One clock stands still while the phone sleeps, the other goes back when the person sets it. */
const passedSince = ({ now, elapsedMs }: { now: number; elapsedMs: number }) =>
  Math.max(clock.now() - now, clock.elapsedMs() - elapsedMs)

/** Checks and shows what it found; resolves once the check is over, not when the person has answered. */
export async function checkAndPresentAndroidUpdate(options: UpdateCheckOptions = {}) {
  const { manual = false, forceCritical = false } = options
  if (manual && !forceCritical) return checkByHand()

  if (isSilent || isInterrupting) return
  // Every request of a refused version asks for this: the first one speaks for all.
  isSilent = isInterrupting = forceCritical
  const decision = await checkAndroidUpdate(options)
  const isOvertaken = !forceCritical && (isSilent || isInterrupting)
  if (isOvertaken) return
  isInterrupting = true
  void present(decision, manual).finally(() => {
    isInterrupting = false
  })
}

async function checkByHand() {
  const client = noSmallUpdates
  const outcome = await resolveManualAndroidUpdate({
    checkApk: () => checkAndroidUpdate({ manual: true }),
    checkOta: () =>
      checkAndroidOtaUpdate({
        enabled: isWebsiteAndroidDistribution() && client.isEnabled,
        client,
      }),
  })
  if (outcome.kind === 'ota-downloaded')
    void alerts.show(t('appUpdate.otaReadyTitle'), t('appUpdate.otaReadyBody'))
  else void present(outcome.kind === 'apk' ? outcome.decision : outcome, true)
}

/** A new version of the whole app goes before a small update. */
export async function resolveManualAndroidUpdate({
  checkApk,
  checkOta,
}: {
  checkApk: () => Promise<AndroidUpdateDecision>
  checkOta: () => Promise<AndroidOtaOutcome>
}): Promise<ManualUpdateOutcome> {
  const decision = await checkApk()
  if (decision.kind === 'update') return { kind: 'apk', decision }
  const { kind } = await checkOta()
  if (kind === 'downloaded') return { kind: 'ota-downloaded' }
  return { kind: kind === 'failed' ? 'unavailable' : decision.kind }
}

async function present(decision: AndroidUpdateDecision, manual: boolean) {
  if (decision.kind === 'update') {
    if (manual || decision.critical || !(await isPutOff(decision.release))) await offer(decision)
  } else if (manual && decision.kind === 'current') {
    await alerts.show(t('appUpdate.currentTitle'), t('appUpdate.currentBody'))
  } else if (manual && !isWebsiteAndroidDistribution()) {
    await offerNewPage()
  } else if (manual) {
    await alerts.show(t('appUpdate.checkFailedTitle'), t('appUpdate.checkFailedBody'))
  }
}

async function offerNewPage() {
  const answer = await alerts.show(t('appUpdate.availableTitle'), t('appUpdate.reloadBody'), [
    { text: t('appUpdate.later'), style: 'cancel' },
    { text: t('appUpdate.reload') },
  ])
  if (answer === 1) page.loadAnew()
}

async function isPutOff({ latestVersionCode }: AndroidRelease) {
  const dismissed = await keyValue.get(dismissedKey).catch(() => null)
  return dismissed === String(latestVersionCode)
}

async function offer({ critical, release }: { critical: boolean; release: AndroidRelease }) {
  const notes = release.releaseNotes[getAppLanguage()] ?? release.releaseNotes['zh-Hans'] ?? ''
  const text = t('appUpdate.availableBody', { version: release.latestVersionName, notes })
  const answer = await alerts.show(
    t(critical ? 'appUpdate.criticalTitle' : 'appUpdate.availableTitle'),
    // Without notes their line would be a hole in it.
    text.replace('\n\n\n', '\n\n'),
    [
      { text: t(critical ? 'appUpdate.keepViewing' : 'appUpdate.later'), style: 'cancel' },
      { text: t('appUpdate.download') },
    ],
  )
  if (answer === 1) return download(release.apkUrl)
  if (critical) isSilent = true
  // Unstored, the offer only comes once more.
  else await keyValue.set(dismissedKey, String(release.latestVersionCode)).catch(() => {})
}

async function download(apkUrl: string) {
  try {
    if (!apkUrl.startsWith('https://')) throw new Error('DOWNLOAD_ADDRESS_NOT_SECURE')
    await links.open(apkUrl)
  } catch {
    await alerts.show(t('appUpdate.openFailedTitle'), t('appUpdate.openFailedBody'))
  }
}

/** "v1.4.0" from whatever the system tells, or the fallback. */
export function formatAppVersion(versionName: string | null, fallback: string): string {
  const version = versionName?.trim().replace(/^v/i, '')
  return version ? `v${version}` : fallback
}
