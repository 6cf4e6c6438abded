import { mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { signIn } from '../e2e/sign-in.ts'
import { openLastingBrowser } from './browser.ts'
import { buildWorkshop } from './build.ts'
import { startWebServer } from './web-server.ts'

const folder = '.data/filled'
const sampleSet = 'Ten years'

/**
 * The built app, with somebody signed in whose record is full of sample data. Filling takes its time, so the
 * browser's profile and the service's accounts stay for further runs of the same day; the data end today. They
 * are made anew when the sample data have changed.
 */
export async function openFilledApp(settings: BrowserContextOptions) {
  const contentFile = `${folder}/content`
  const content = `${sampleSet} of ${await findLastChange('src/dev-seed')} until ${new Date().toDateString()}`
  const isFilled = (await readFile(contentFile, 'utf8').catch(() => '')) === content
  if (!isFilled) {
    await rm(folder, { recursive: true, force: true })
    await mkdir(folder, { recursive: true })
    await buildWorkshop()
  }
  const server = await startWebServer({
    port: 0,
    pages: { folder: '.data/web' },
    service: { databaseFile: `${folder}/service.db` },
  })
  // The record belongs to its address, whose port is another one at each run.
  const url = 'http://localhost'
  const rule = `MAP localhost:80 ${new URL(server.url).host.replace('localhost', '127.0.0.1')}`
  const context = await openLastingBrowser(`${folder}/profile`, settings, rule)
  const page = await context.newPage()
  if (!isFilled) {
    await signIn(page, { ...server, url })
    await fill(page, url)
    await writeFile(contentFile, content)
  }
  return { server: { ...server, url }, context, page }
}

async function findLastChange(directory: string) {
  const names = await readdir(directory, { recursive: true })
  const found = await Promise.all(names.map((name) => stat(`${directory}/${name}`)))
  return new Date(Math.max(...found.map(({ mtimeMs }) => mtimeMs))).toISOString()
}

async function fill(page: Page, url: string) {
  console.log(`Filling the record: ${sampleSet} …`)
  await page.goto(`${url}/workshop/sample-data`)
  await page.getByRole('button', { name: sampleSet, exact: true }).click({ timeout: 60_000 })
  const outcome = page.getByRole('status').getByText(/^Done|failed/)
  await outcome.waitFor({ timeout: 10 * 60_000 })
  const message = await outcome.innerText()
  if (!message.startsWith('Done')) throw new Error(message)
  console.log(message)
}
