import { expect, test } from 'vitest'
import { getAuthLayout, getOnboardingLayout } from '@/ui/auth-layout'

test.each([
  [369, 900, 'tiny'],
  [430, 699, 'tiny'],
  [1366, 640, 'tiny'],
  [370, 900, 'compact'],
  [390, 779, 'compact'],
  [390, 780, 'regular'],
])('a window of %i by %i is %s', (width, height, tier) => {
  expect(getAuthLayout(width, height).tier).toBe(tier)
  expect(getOnboardingLayout(width, height).variant).toBe(tier)
})

test('the sizes of a tier stand in its own column', () => {
  expect(getAuthLayout(360, 640)).toMatchObject({ glow: 320, bodySize: 13.5 })
  expect(getAuthLayout(390, 844)).toMatchObject({ glow: 460, bodySize: 14.5 })
  expect(getOnboardingLayout(375, 812)).toMatchObject({ introArtHeight: 188, medTitleFontSize: 27 })
})
