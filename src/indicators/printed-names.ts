const GREEK_LETTERS: Record<string, string> = {
  α: 'alpha',
  β: 'beta',
  γ: 'gamma',
  δ: 'delta',
  ε: 'epsilon',
  μ: 'mu',
  κ: 'kappa',
  λ: 'lambda',
  π: 'pi',
  σ: 'sigma',
}

/**
 * The form in which the printed names of results are compared and stored. Names of metrics are compared by
 * `normalizeUserMetricText`, which gives other texts.
 */
export function normalizeName(name: string | null | undefined) {
  return (
    (name ?? '')
      .replace(/^[*＊]+/, '')
      .replace(/[！-～]/g, (wide) => wide.normalize('NFKC'))
      .replace(/[—–]/g, '-')
      // The method of a measurement, as in "抗核抗体(间接免疫荧光法)", is no part of its name.
      .replace(/\([^)]*法\)/g, '')
      .replace(/[Α-Ωα-ω]/g, (letter) => GREEK_LETTERS[letter.toLowerCase()] ?? letter)
      .toLowerCase()
      .replace(/\s+/g, '')
  )
}

export function normalizeMethod(method: string | null | undefined) {
  return normalizeName(method) || null
}

/** For what holds a test in several forms, and so can't go by the name of one, as "抗双链DNA抗体（定量）" would. */
export function withoutResultForm(name: string) {
  return name.replace(/\s*(?:[(（](?:定量|滴度|定性|文字)[)）]|滴度)\s*$/, '').trim() || name
}
