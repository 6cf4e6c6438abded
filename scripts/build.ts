import { spawn } from 'node:child_process'

const quiet = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' }

export interface Build {
  platform: 'web' | 'android'
  folder: string
  /** The development pages of src/workshop in place of the app. */
  workshop?: boolean
}

/** Builds the app's scripts into a folder; what the bundler printed is told only when it failed. */
export async function build({ platform, folder, workshop = false }: Build): Promise<void> {
  const child = spawn('expo', ['export', '-p', platform, '--output-dir', folder], {
    env: { ...process.env, ...quiet, ...(workshop ? { WORKSHOP: '1' } : {}) },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  const printed: Buffer[] = []
  child.stdout.on('data', (chunk: Buffer) => printed.push(chunk))
  child.stderr.on('data', (chunk: Buffer) => printed.push(chunk))
  const code = await new Promise<number | null>((resolve, reject) => {
    child.on('error', reject)
    child.on('close', resolve)
  })
  if (code !== 0) throw new Error(`Building for ${platform} failed:\n${Buffer.concat(printed)}`)
}

export const buildWorkshop = () =>
  build({ platform: 'web', folder: '.data/workshop', workshop: true })
