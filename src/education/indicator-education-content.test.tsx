// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { getIndicatorEducation } from '@/education/indicator-education'
import { IndicatorEducationContent } from '@/education/indicator-education-content'
import { links } from '@/platform/links'

afterEach(cleanup)

const headings = () => screen.getAllByRole('heading').map(({ textContent }) => textContent)
const press = (name: RegExp) => fireEvent.click(screen.getByRole('button', { name }))

test('the short form opens to all texts and their sources', () => {
  const open = vi.spyOn(links, 'open').mockRejectedValue(new Error('NO_BROWSER'))
  render(<IndicatorEducationContent education={getIndicatorEducation('albumin')!} mode="compact" />)
  expect(headings()).toEqual(['可能会偏高或偏低的原因', '在随访里怎么用', '常和这些一起变化'])
  expect(screen.getByText(/^它偏低有四种可能/).textContent).toMatch(/。\u00a0\[1,2\]$/)
  expect(screen.queryByText('来源与版本')).toBeNull()

  press(/^继续了解/)
  expect(headings().slice(3)).toEqual([
    '常见影响因素',
    '下次复查前可以做的',
    '常和这些项目一起看',
    '复诊时可以这样问',
    '关于参考区间',
  ])
  press(/^来源与版本/)
  const sources = screen.getAllByRole('link')
  expect(sources.map(({ textContent }) => textContent?.slice(0, 9))).toEqual([
    '[1] [官方患者',
    '[2] [官方患者',
    '[3] [指南] ',
  ])
  fireEvent.click(sources[0]!)
  expect(open).toHaveBeenCalledWith(
    'https://medlineplus.gov/lab-tests/comprehensive-metabolic-panel-cmp/',
  )
})

test('results beside their range put what moves the value first, and only there', () => {
  render(
    <IndicatorEducationContent
      education={getIndicatorEducation('albumin')!}
      mode="full"
      observation={{ count: 3, outsideReportRange: true, sameDirectionStreak: 2 }}
    />,
  )
  expect(headings()[0]).toBe('这次超出本次报告参考区间时，先看这些')
  press(/^继续了解/)
  expect(headings()).not.toContain('常见影响因素')
})
