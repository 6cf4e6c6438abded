import { spawn } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'

/** Reads until its input ends. The run's workers may end a little later, and write once more. */
const removeAfterwards = 'cat; while [ -e "$0" ]; do rm -rf "$0"; sleep 5; done'

/** Comes before all tests: their temporary files lie in one folder, which goes with the run. */
export default function (runner: Partial<TestProject>) {
  const folder = mkdtempSync(join(tmpdir(), 'orivane-tests-'))
  process.env.TMPDIR = folder
  const remove = () => rmSync(folder, { recursive: true, force: true })
  process.once('exit', remove)
  // A run that is killed can't do that. But its end of this pipe closes, too.
  spawn('sh', ['-c', removeAfterwards, folder], {
    detached: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  }).unref()
  // Tests that follow each change may run for days.
  runner.onTestsRerun?.(() => {
    remove()
    mkdirSync(folder)
  })
}
