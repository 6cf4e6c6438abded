import { globSync } from 'node:fs'
import { expect, it } from 'vitest'
import { signedInRoutes } from '@/shell/signed-in-routes'

it('leaves no path open in front of the sign-in and the disclaimer but those that belong there', () => {
  const paths = globSync('**/*.tsx', { cwd: 'src/routes' }).map((file) => file.replace('.tsx', ''))
  const tabs = paths.filter((path) => path.startsWith('(tabs)/'))
  const open = ['_layout', '+not-found', 'disclaimer', 'legal/[doc]']
  expect([...Object.keys(signedInRoutes), ...tabs, ...open].sort()).toEqual(
    [...paths, '(tabs)'].sort(),
  )
})
