import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
} from 'playwright-core'

/** The first has no window to draw, and takes less of the machine. */
const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'chrome',
]

function findBrowser(): string | undefined {
  const { CHROMIUM_PATH, PATH = '' } = process.env
  if (CHROMIUM_PATH) return CHROMIUM_PATH
  return names
    .flatMap((name) =>
      String(PATH)
        .split(delimiter)
        .map((folder: string) => join(folder, name)),
    )
    .find((path) => existsSync(path))
}

/** Gives the path of a Chromium or Chrome, and installs Debian's where there is none and it may. */
export function requireBrowser(): string {
  const found = findBrowser()
  if (found) return found
  const advice =
    'No Chromium or Chrome found. Install one, put it on PATH or name it in CHROMIUM_PATH.'
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) throw new Error(advice)

  console.log('Installing Chromium and Chinese fonts …')
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  execFileSync('apt-get', ['update'], { env, stdio: 'ignore' })
  const packages = ['chromium-headless-shell', 'fonts-noto-cjk']
  execFileSync('apt-get', ['install', '-y', ...packages], { env, stdio: 'ignore' })
  const installed = findBrowser()
  if (!installed) throw new Error(advice)
  return installed
}

const quiet = ['--disable-background-networking', '--disable-component-update', '--disable-sync']
/** Many browsers run side by side. Threads that each has for compiling scripts would only take turns. */
const frugal = [...quiet, '--js-flags=--single-threaded']

export function openBrowser(): Promise<Browser> {
  return chromium.launch({ executablePath: requireBrowser(), args: frugal })
}

/** Keeps what its pages store in the folder; the rule leads their addresses elsewhere. */
export function openLastingBrowser(
  folder: string,
  settings: BrowserContextOptions,
  resolverRule: string,
): Promise<BrowserContext> {
  return chromium.launchPersistentContext(folder, {
    ...settings,
    executablePath: requireBrowser(),
    args: [...quiet, `--host-resolver-rules=${resolverRule}`],
  })
}
