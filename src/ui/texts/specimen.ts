export const specimen = {
  blood: ['血液', 'Blood'],
  serum: ['血清', 'Serum'],
  plasma: ['血浆', 'Plasma'],
  urine: ['尿液', 'Urine'],
  stool: ['粪便', 'Stool'],
  other: ['其他标本', 'Other specimen'],
} as const
