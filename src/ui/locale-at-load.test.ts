import { globSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { parseAst } from 'vitest/node'

const readers = ['t', 'formatDate', 'formatNumber', 'getAppLanguage', 'getLocaleTag', 'isEnglish']
const callsBackAtOnce = ['map', 'flatMap', 'filter', 'forEach', 'reduce']

interface Node {
  type?: string
  name?: string
  start?: number
  callee?: Node
  property?: Node
}

/** Where a module calls one of the readers while it loads, rather than inside a function. */
function readsAtLoad(node: Node | null, runsNow = false): number[] {
  if (typeof node !== 'object' || node === null) return []
  if (node.type?.includes('Function') && !runsNow) return []
  const readsHere = node.type === 'CallExpression' && readers.includes(node.callee?.name ?? '')
  const innerRunsNow =
    (Array.isArray(node) && runsNow) || callsBackAtOnce.includes(node.callee?.property?.name ?? '')
  const deeper = Object.values(node).flatMap((child: Node) => readsAtLoad(child, innerRunsNow))
  return readsHere ? [node.start ?? 0, ...deeper] : deeper
}

const lineOf = (source: string, offset: number) => source.slice(0, offset).split('\n').length

const placesIn = (path: string, source: string) =>
  readsAtLoad(parseAst(source, { lang: path.endsWith('.ts') ? 'ts' : 'tsx' }) as Node).map(
    (offset) => `${path}:${lineOf(source, offset)}`,
  )

test('no module reads a text while it loads, when the language is not settled yet', () => {
  const sample = `
    const title = t('a')
    const labels = { a: keys.map((key) => ({ key, label: t(key) })) }
    const later = () => t('a')
    const steps = [{ get label() { return t('a') } }]
    export function Screen() { return <Text>{t('a')}</Text> }`
  expect(placesIn('sample', sample)).toEqual(['sample:2', 'sample:3'])

  const places = globSync('src/**/*.{ts,tsx}')
    .filter((path) => !/\.(test|bench)\.tsx?$/.test(path))
    .map((path) => [path, readFileSync(path, 'utf8')] as const)
    .filter(([, source]) => source.includes('@/ui/locale'))
    .flatMap(([path, source]) => placesIn(path, source))
  expect(places, 'These must read their texts inside a function').toEqual([])
})
