import { spawnSync } from 'node:child_process'
import { globSync, readFileSync, rmSync } from 'node:fs'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { PhoneLook } from '../e2e/phone/look.tsx'
import { openBrowser } from './browser.ts'

/** Takes pictures of the app as a phone lays it out, and tells what a person would stumble over there. */
export async function lookAtPhone(look: Omit<PhoneLook, 'folder'>) {
  const folder = resolve('looks/phone')
  rmSync(folder, { recursive: true, force: true })
  spawnSync(
    'jest',
    ['--config', 'e2e/phone/jest.config.cjs', '--testMatch', '**/e2e/phone/look.tsx'],
    { env: { ...process.env, PHONE_LOOK: JSON.stringify({ ...look, folder }) }, stdio: 'inherit' },
  )
  const browser = await openBrowser()
  const page = await browser.newPage({
    deviceScaleFactor: 2,
    viewport: { width: look.width, height: 1 },
  })
  for (const file of globSync(`${folder}/*.html`).sort()) {
    const name = file.replace(/html$/, '')
    await page.goto(pathToFileURL(file).href)
    await page.screenshot({ path: `${name}png`, fullPage: true })
    console.log(`${name}png\n${readFileSync(`${name}txt`, 'utf8')}`)
    rmSync(file)
    rmSync(`${name}txt`)
  }
  await browser.close()
}
