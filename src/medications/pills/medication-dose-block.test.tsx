// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { MedicationDoseBlock } from '@/medications/pills/medication-dose-block'

const dose = { name: '羟氯喹', time: '08:00', dose: 1.5, color: '#8DB39A', shape: 'round' } as const

test('a dose says what it is, and is ticked off only where that is asked for', () => {
  const toggle = vi.fn()
  const { rerender } = render(<MedicationDoseBlock {...dose} taken={false} onToggle={toggle} />)
  fireEvent.click(screen.getByRole('checkbox', { name: '08:00，1½ 片，未记录', checked: false }))
  expect(toggle).toHaveBeenCalledTimes(1)
  rerender(<MedicationDoseBlock {...dose} unit="支" taken />)
  fireEvent.click(screen.getByRole('checkbox', { name: '08:00，1½ 支，已记录', checked: true }))
  expect(toggle).toHaveBeenCalledTimes(1)
})
