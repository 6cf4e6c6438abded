// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { PillCluster } from '@/medications/pills/pill-doses'

afterEach(cleanup)

test.each([
  [2.5, 1, [0, 2, 2.5]],
  [2.5, 2.5, [0, 1, 2]],
  [2, 0, [1, 2]],
])('of %d pills with %d taken, touching each gives %o', (plan, taken, amounts) => {
  const onChange = vi.fn()
  render(<PillCluster color="#A8D4B9" plan={plan} taken={taken} onChange={onChange} />)
  for (const pill of screen.getAllByRole('checkbox')) fireEvent.click(pill)
  expect(onChange.mock.calls.flat()).toEqual(amounts)
})

test.each([
  [6, 0],
  [2, 3],
])('of six pills with %d taken, a touch gives %d', (taken, amount) => {
  const onChange = vi.fn()
  render(<PillCluster color="#A8D4B9" plan={6} taken={taken} onChange={onChange} />)
  fireEvent.click(screen.getByRole('button'))
  expect(onChange).toHaveBeenCalledWith(amount)
})
