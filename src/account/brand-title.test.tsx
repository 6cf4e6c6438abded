// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { BrandTitle } from '@/account/brand-title'

test('each script of a title has its own serif', () => {
  render(<BrandTitle text="狼疮日记 Orivane，你好" cjkFontSize={30} />)
  const runs = [...screen.getByRole('heading').children] as HTMLElement[]
  expect(runs.map((run) => [run.textContent, getComputedStyle(run).fontFamily])).toEqual([
    ['狼疮日记', 'NotoSerifSC_600SemiBold'],
    [' Orivane', 'Fraunces_600SemiBold'],
    ['，你好', 'NotoSerifSC_600SemiBold'],
  ])
})
