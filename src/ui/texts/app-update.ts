export const appUpdate = {
  checkAction: ['检查更新', 'Check for Updates'],
  checkActionSub: ['检查小更新或官网下载新版', 'Check small updates or download a new app version'],
  currentTitle: ['已是最新版本', 'You’re Up to Date'],
  currentBody: [
    '你正在使用最新的官网 Android 版本和小更新。',
    'You are using the latest website Android version and update.',
  ],
  otaReadyTitle: ['小更新已下载', 'Update Downloaded'],
  otaReadyBody: [
    '将在下次打开 Orivane时自动生效，不会打断当前记录。',
    'It will apply the next time you open Orivane without interrupting your current work.',
  ],
  checkFailedTitle: ['暂时无法检查更新', 'Couldn’t Check for Updates'],
  checkFailedBody: [
    '这不会影响现有记录，请稍后再试。',
    'Your existing records are unaffected. Try again later.',
  ],
  reloadBody: [
    '这个页面打开得太久，已经不是最新版本。重新载入后即可继续同步，记录不受影响。',
    'This page has been open for long and is no longer the newest version. Reload it to go on syncing. Your records are unaffected.',
  ],
  reload: ['重新载入', 'Reload'],
  availableTitle: ['发现新版本', 'Update Available'],
  criticalTitle: ['建议尽快更新', 'Update Recommended'],
  availableBody: [
    'Android {{version}}\n{{notes}}\n\n请直接覆盖安装，不要先卸载旧版；这样本机记录才能继续保留。',
    'Android {{version}}\n{{notes}}\n\nInstall it over the current app. Do not uninstall first, so your on-device records remain available.',
  ],
  later: ['稍后再说', 'Not Now'],
  keepViewing: ['继续查看本地记录', 'Keep Viewing Local Records'],
  download: ['下载更新', 'Download Update'],
  openFailedTitle: ['无法打开下载页面', 'Couldn’t Open the Download Page'],
  openFailedBody: ['请前往 Orivane官网下载安装包。', 'Download the APK from the Orivane website.'],
} as const
