export const reportCategory = {
  labReport: ['检验单', 'Lab report'],
  blood: ['血液检查', 'Blood test'],
  urine: ['尿液检查', 'Urine test'],
  urineProtein: ['尿蛋白检查', 'Urine protein test'],
  biochemistry: ['生化检查', 'Biochemistry test'],
  immunology: ['炎症免疫检查', 'Inflammation and immunity test'],
  thyroid: ['甲状腺检查', 'Thyroid test'],
  autoantibody: ['自身抗体检查', 'Autoantibody test'],
  coagulation: ['凝血检查', 'Coagulation test'],
  medicalRecord: ['病历', 'Medical record'],
  prescription: ['处方', 'Prescription'],
  procedure: ['检查单', 'Examination form'],
} as const
