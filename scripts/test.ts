import { spawnSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'

let passed = 0
let failed = 0

/** Runs one command of the project; a command that isn't a test runner counts as one check. */
function check(name: string, command: string, args: string[]) {
  console.log(`\n— ${name}`)
  const ok = spawnSync(command, args, { stdio: 'inherit' }).status === 0
  if (ok) passed += 1
  else failed += 1
}

function runTests(project: string) {
  console.log(`\n— ${project}`)
  const report = `.data/${project}.json`
  rmSync(report, { force: true })
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`]
  const ok = spawnSync('vitest', ['run', '--project', project, ...reporters], { stdio: 'inherit' })
  let result = { numPassedTests: 0, numFailedTests: 0 }
  try {
    result = JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    // A runner that broke before its first test leaves no report; its exit code tells.
  }
  passed += result.numPassedTests
  failed += ok.status === 0 ? 0 : Math.max(1, result.numFailedTests)
}

const started = performance.now()
check('Formatting', 'oxfmt', ['--check'])
check('Lint', 'oxlint', ['--deny-warnings'])
check('Types', 'tsc', [])
runTests('unit')
check('Android bundle', 'node', ['scripts/build-android.ts'])
runTests('journeys')

console.log(`\nTook ${Math.round((performance.now() - started) / 1000)} s`)
console.log(`${passed} passed, ${failed} failed`)
process.exitCode = failed === 0 ? 0 : 1
