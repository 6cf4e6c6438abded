import { useState } from 'react'
import { type NumberLimits, readTypedNumber } from '@/check-in/typed-number'

/**
 * A number as it is being typed. The text stays as typed for as long as it means what is stored ("37." is 37),
 * and what can't be meant is handed on as no number.
 */
export function useTypedNumber(
  stored: string,
  onChange: (text: string) => void,
  limits?: NumberLimits,
) {
  const [typed, setTyped] = useState<{ text: string; whileStored?: number } | null>(null)
  const number = readTypedNumber(stored)
  const text = typed && Object.is(typed.whileStored, number) ? typed.text : stored
  return {
    text,
    isValid: !Number.isNaN(readTypedNumber(text, limits)),
    type(next: string) {
      const meant = readTypedNumber(next, limits)
      const isValid = !Number.isNaN(meant)
      setTyped({ text: next, whileStored: isValid ? meant : undefined })
      // Of a mistyped 385, the 38 that it began with must not stay.
      onChange(isValid ? next : '')
    },
  }
}
