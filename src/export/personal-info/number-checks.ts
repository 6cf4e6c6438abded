import type { PersonalInfo } from '@/account/personal-info'

interface NumberCheck {
  name: string
  most: number
  isWhole?: true
}

/** What is wrong with a number that was typed in, in words; null for a good one and for none. */
export function validateNumber(text: string, { name, most, isWhole }: NumberCheck): string | null {
  const typed = text.trim().replace(',', '.')
  if (typed === '') return null
  const form = isWhole ? /^\d{1,3}$/ : /^\d{1,3}(\.\d{1,2})?$/
  if (!form.test(typed) || Number(typed) > most) return `${name}填写得不太对，请检查后再保存。`
  return !isWhole && Number(typed) === 0 ? `${name}需要大于 0。` : null
}

/** The first of the numbers that can't be saved. */
export function findInfoProblem({ age, weightKg, heightCm }: PersonalInfo): string | null {
  return (
    validateNumber(age, { name: '年龄', most: 150, isWhole: true }) ??
    validateNumber(weightKg, { name: '体重', most: 500 }) ??
    validateNumber(heightCm, { name: '身高', most: 300 })
  )
}
