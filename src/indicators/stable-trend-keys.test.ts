import { expect, test } from 'vitest'
import {
  parseStableTrendTargetKey,
  projectKeyForIndicatorKey,
  stableIndicatorDomain,
  stableTrendTargetKey,
} from '@/indicators/stable-trend-keys'

test.each([
  [' anti_dsdna_quantitative ', 'anti_dsdna'],
  ['crp', 'crp'],
  ['serum_iron', 'serum_iron'],
  [' ', null],
  [null, null],
])('the project of %s', (key, project) => {
  expect(projectKeyForIndicatorKey(key)).toBe(project)
})

test('what a result is about', () => {
  const ofAna = { indicatorKey: 'ana_titer', legacyIndicatorId: '7' }
  expect(stableIndicatorDomain(ofAna)).toBe('project:ana')
  expect(stableIndicatorDomain({ ...ofAna, projectKey: ' own ' })).toBe('project:own')
  expect(stableIndicatorDomain({ indicatorKey: ' ', legacyIndicatorId: ' 7 ' })).toBe('legacy:7')
  expect(stableIndicatorDomain({ legacyIndicatorId: ' ' })).toBeNull()
})

test.each([
  [['ana', null, 'ana'], ['a', 'b'], 'project:ana'],
  [['ana', 'anti_ssa'], ['x', ''], 'indicator:x'],
  [['ana', 'anti_ssa'], ['a', 'b'], null],
  [[], [], null],
])('the trend of projects %j and indicators %j', (projectKeys, indicatorKeys, key) => {
  expect(stableTrendTargetKey({ projectKeys, indicatorKeys })).toBe(key)
})

test.each([
  [' project:ana ', { kind: 'project', value: 'ana' }],
  ['indicator:crp', { kind: 'indicator', value: 'crp' }],
  ['crp', { kind: 'indicator', value: 'crp' }],
  ['legacy:abc', { kind: 'indicator', value: 'legacy:abc' }],
  ['project:', { kind: 'indicator', value: 'project:' }],
  ['indicator:', { kind: 'indicator', value: 'indicator:' }],
  [' ', null],
])('reads the key "%s"', (key, target) => {
  expect(parseStableTrendTargetKey(key)).toEqual(target)
})
