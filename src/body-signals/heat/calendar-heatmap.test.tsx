// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { CalendarHeatmap } from '@/body-signals/heat/calendar-heatmap'
import { buildBodySignals } from '@/body-signals/heat/heat-signals'
import { readCalendarDay } from '@/store/calendar-month'

test('each day of a month says what its colour means', () => {
  const entries = [{ date: '2026-03-09', daily: { symptoms: { fatigue: 'need_rest' } } }] as const
  const [fatigue] = buildBodySignals(entries)
  const step = () => {}
  render(
    <CalendarHeatmap
      signal={fatigue!}
      today="2026-03-10"
      month={readCalendarDay('2026-03-10')!}
      canShowNext={false}
      onPrevious={step}
      onNext={step}
    />,
  )
  expect(screen.getByLabelText('3月9日，很想休息').textContent).toBe('9')
  screen.getByLabelText('3月10日，未记录')
  expect(screen.queryByLabelText(/^3月11日/)).toBeNull()
})
