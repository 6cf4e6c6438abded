import { spawn } from 'node:child_process'
import { globSync } from 'node:fs'
import { cp, readFile, symlink, writeFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'

const quiet = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' }

export interface Build {
  platform: 'web' | 'android'
  folder: string
  /** The development pages of src/workshop in place of the app. */
  workshop?: boolean
}

/** Builds the app's scripts into a folder. */
export async function build({ platform, folder, workshop = false }: Build): Promise<void> {
  const args = ['export', '-p', platform, '--output-dir', folder]
  // Developers can read their pages, which are built much sooner so.
  if (workshop) await runExpo([...args, '--no-minify'], { env: { WORKSHOP: '1' } })
  else await runExpo(args)
  if (platform === 'web') await compressPages(folder)
}

/** Once here, instead of at each request. */
async function compressPages(folder: string) {
  const files = globSync(`${folder}/**/*.{js,wasm,ttf}`)
  const compress = async (file: string) =>
    writeFile(`${file}.gz`, await promisify(gzip)(await readFile(file)))
  await Promise.all(files.map(compress))
}

/** Writes the project that the Android tools build the app from into an empty folder. */
export async function generateAndroidProject(folder: string): Promise<void> {
  for (const name of ['package.json', 'app.config.ts', 'assets'])
    await cp(name, `${folder}/${name}`, { recursive: true })
  await symlink(resolve('node_modules'), `${folder}/node_modules`)
  await runExpo(['prebuild', '-p', 'android', '--no-install'], { cwd: folder })
}

/** What it prints is told only when it fails. */
async function runExpo(args: string[], { env, cwd }: { env?: object; cwd?: string } = {}) {
  const child = spawn('expo', args, {
    cwd,
    env: { ...process.env, ...quiet, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  const printed: Buffer[] = []
  child.stdout.on('data', (chunk: Buffer) => printed.push(chunk))
  child.stderr.on('data', (chunk: Buffer) => printed.push(chunk))
  const code = await new Promise<number | null>((resolve, reject) => {
    child.on('error', reject)
    child.on('close', resolve)
  })
  if (code !== 0) throw new Error(`expo ${args.join(' ')} failed:\n${Buffer.concat(printed)}`)
}

export const buildWorkshop = () =>
  build({ platform: 'web', folder: '.data/workshop', workshop: true })

/** All that `startWebServer` serves. */
export const buildPages = () =>
  Promise.all([build({ platform: 'web', folder: '.data/web' }), buildWorkshop()])
