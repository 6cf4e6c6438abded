import { spawn } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { requireBrowser } from './browser.ts'

let passed = 0
let failed = 0

/** Runs a command of the project. One that runs beside others tells what it printed once it has ended. */
async function run(name: string, command: string, args: string[], isBeside = false) {
  if (!isBeside) console.log(`\n— ${name}`)
  const child = spawn(command, args, { stdio: isBeside ? 'pipe' : 'inherit' })
  const printed: Buffer[] = []
  for (const stream of [child.stdout, child.stderr])
    stream?.on('data', (chunk: Buffer) => printed.push(chunk))
  const status = await new Promise<number | null>((resolve) => {
    child.on('error', () => resolve(null))
    child.on('close', resolve)
  })
  if (isBeside) console.log(`\n— ${name}\n${Buffer.concat(printed)}`)
  return status === 0
}

/** A command that isn't a test runner counts as one check. */
async function check(...step: Parameters<typeof run>) {
  if (await run(...step)) passed += 1
  else failed += 1
}

/** Counts the tests of a runner, which writes its report where the last argument says. */
async function runTests(name: string, command: string, args: string[], isBeside = false) {
  const report = `.data/${name.toLowerCase().replaceAll(' ', '-')}.json`
  rmSync(report, { force: true })
  const isGreen = await run(name, command, [...args, report], isBeside)
  let result = { numPassedTests: 0, numFailedTests: 0 }
  try {
    result = JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    // A runner that broke before its first test leaves no report; its exit code tells.
  }
  passed += result.numPassedTests
  failed += isGreen ? 0 : Math.max(1, result.numFailedTests)
}

function runVitest(name: string, project: string) {
  const reporters = ['--reporter=default', '--reporter=json', '--outputFile.json']
  return runTests(name, 'vitest', ['run', '--project', project, ...reporters])
}

const started = performance.now()
// Before tests that print start side by side: only one of them could install it.
requireBrowser()
await check('Formatting', 'oxfmt', ['--check'])
await check('Lint', 'oxlint', ['--deny-warnings'])
await check('Types', 'tsc', [])
const onPhone = ['--config', 'e2e/phone/jest.config.cjs', '--json', '--outputFile']
// One of these opens every screen, which takes long and needs little room.
const phone = runTests('Journeys on the phone', 'jest', onPhone, true)
await Promise.all([
  runVitest('Unit tests', 'unit*'),
  check('Builds', 'node', ['scripts/build-all.ts'], true),
])
process.env.PAGES_ARE_BUILT = 'yes'
await Promise.all([phone, runVitest('Journeys in the browser', 'journeys')])

console.log(`\nTook ${Math.round((performance.now() - started) / 1000)} s`)
console.log(`${passed} passed, ${failed} failed`)
process.exitCode = failed === 0 ? 0 : 1
