export const photoTags = {
  rash: ['红斑', 'Rash'],
  joint: ['关节', 'Joint'],
  mouthUlcer: ['口腔溃疡', 'Mouth ulcer'],
  urine: ['尿液', 'Urine'],
  medication: ['药盒', 'Medication'],
  other: ['其他', 'Other'],
  customSignal: ['自定义信号', 'Custom signal'],
} as const
