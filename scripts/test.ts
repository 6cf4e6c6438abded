import { spawnSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { requireBrowser } from './browser.ts'

let passed = 0
let failed = 0

/** Runs one command of the project; a command that isn't a test runner counts as one check. */
function check(name: string, command: string, args: string[]) {
  console.log(`\n— ${name}`)
  const ok = spawnSync(command, args, { stdio: 'inherit' }).status === 0
  if (ok) passed += 1
  else failed += 1
}

/** Counts the tests of a runner, which writes its report where the last argument says. */
function runTests(name: string, command: string, args: string[]) {
  console.log(`\n— ${name}`)
  const report = `.data/${name.toLowerCase().replaceAll(' ', '-')}.json`
  rmSync(report, { force: true })
  const { status } = spawnSync(command, [...args, report], { stdio: 'inherit' })
  let result = { numPassedTests: 0, numFailedTests: 0 }
  try {
    result = JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    // A runner that broke before its first test leaves no report; its exit code tells.
  }
  passed += result.numPassedTests
  failed += status === 0 ? 0 : Math.max(1, result.numFailedTests)
}

function runVitest(name: string, project: string) {
  const reporters = ['--reporter=default', '--reporter=json', '--outputFile.json']
  runTests(name, 'vitest', ['run', '--project', project, ...reporters])
}

const started = performance.now()
// Before tests that print start side by side: only one of them could install it.
requireBrowser()
check('Formatting', 'oxfmt', ['--check'])
check('Lint', 'oxlint', ['--deny-warnings'])
check('Types', 'tsc', [])
runVitest('Unit tests', 'unit')
check('Android bundle', 'node', ['scripts/build-android.ts'])
const onPhone = ['--config', 'e2e/phone/jest.config.cjs']
runTests('Journeys on the phone', 'jest', [...onPhone, '--json', '--outputFile'])
runVitest('Journeys in the browser', 'journeys')

console.log(`\nTook ${Math.round((performance.now() - started) / 1000)} s`)
console.log(`${passed} passed, ${failed} failed`)
process.exitCode = failed === 0 ? 0 : 1
