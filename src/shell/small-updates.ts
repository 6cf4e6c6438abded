/** Brings new scripts for the installed app. No such service stands behind this app yet. */
export interface SmallUpdates {
  isEnabled: boolean
  isUpdateAvailable(): Promise<boolean>
  /** Gives whether something new has been stored for the next start. */
  downloadUpdate(): Promise<boolean>
}

export const noSmallUpdates: SmallUpdates = {
  isEnabled: false,
  isUpdateAvailable: async () => false,
  downloadUpdate: async () => false,
}

export interface AndroidOtaOutcome {
  kind: 'disabled' | 'current' | 'downloaded' | 'failed'
}

export async function checkAndroidOtaUpdate({
  enabled,
  client,
}: {
  enabled: boolean
  client: SmallUpdates
}): Promise<AndroidOtaOutcome> {
  if (!enabled) return { kind: 'disabled' }
  try {
    const hasNew = (await client.isUpdateAvailable()) && (await client.downloadUpdate())
    return { kind: hasNew ? 'downloaded' : 'current' }
  } catch {
    return { kind: 'failed' }
  }
}
