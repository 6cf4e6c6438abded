import { globSync } from 'node:fs'
import { expect, test } from '@jest/globals'
import { currentPath, openPath, signIn, startApp, takeComplaints } from './app'

/** Paths of those routes whose own name is none. */
const paths: Record<string, string> = {
  '+not-found': '/nowhere',
  'daily-record/[date]': '/daily-record/2026-03-01',
  'legal/[doc]': '/legal/terms',
  'local-archive/[id]': '/local-archive/1',
  'medical-document/[id]': '/medical-document/1',
  'medical-record/[id]': '/medical-record/1',
  'metrics/[category]': '/metrics/lab',
  'metrics/display-group/[id]': '/metrics/display-group/1',
  'metrics/lab/[labCategory]': '/metrics/lab/blood',
  'metrics/manage/[id]': '/metrics/manage/1',
  'report/[id]': '/report/1',
  'timeline-record/[id]': '/timeline-record/1',
  'trends/[indicatorId]': '/trends/wbc',
  'trends/universal/[canonicalName]': '/trends/universal/wbc',
}

const routes = globSync('**/*.tsx', { cwd: 'src/routes' })
  .map((file) => file.replace(/\.tsx$/, ''))
  .filter((route) => !route.endsWith('_layout'))
  .sort()

/** Those that lead on to Today. */
const redirects = ['(tabs)/index', '+not-found']

const pathOf = (route: string) =>
  paths[route] ?? `/${route.replace('(tabs)/', '').replace(/\/?index$/, '')}`

test('every route opens, and nothing is wrong on its screen', async () => {
  await startApp()
  await signIn()
  const troubles: Record<string, string[]> = {}
  for (const route of routes) {
    const path = pathOf(route)
    await openPath(path)
    const complaints = takeComplaints()
    const shown = currentPath()
    if (shown !== (redirects.includes(route) ? '/today' : path)) complaints.push(`Shows ${shown}`)
    if (complaints.length === 0) continue
    troubles[route] = complaints
    // A broken screen takes the whole app along.
    await startApp()
  }
  expect(troubles).toEqual({})
})
