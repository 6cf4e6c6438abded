import type { MetricsBoard } from '@/indicators/catalog-entry'
import type { LabCategory } from '@/indicators/indicator-boards'
import { C } from '@/ui/tokens'

/** How the card of a board or category looks, and the best-known results that it holds. */
export interface CardLook {
  themeColor: string
  themeBg: string
  itemsLabel: string
}

const look = (themeColor: string, themeBg: string, itemsLabel: string): CardLook => ({
  themeColor,
  themeBg,
  itemsLabel,
})

const LILAC = '#A99AC9'
const LILAC_SOFT = '#EEE6F7'

export const CLINICAL_BOARD_CARDS: Readonly<Record<MetricsBoard, CardLook>> = {
  activity: look(C.rose, C.roseSoft, 'C3 · C4 · dsDNA'),
  renal: look(C.coral, C.coralSoft, 'UPCR · Creatinine · eGFR'),
  blood: look(C.sage, C.sageSoft, 'WBC · HGB · PLT'),
  inflammation: look(C.amber, C.amberSoft, 'ESR · CRP'),
  medication_metabolic: look(C.sky, C.skySoft, 'ALT · AST · Glucose'),
  pregnancy: look(LILAC, LILAC_SOFT, 'SSA · SSB · LA · aCL'),
}

export const LAB_CATEGORY_CARDS: Readonly<Record<LabCategory, CardLook>> = {
  cbc: look(C.sage, C.sageSoft, 'WBC · HGB · PLT · RET'),
  biochem: look(C.sky, C.skySoft, 'ALT · Cr · GLU · Lipids'),
  inflam_immun: look(LILAC, LILAC_SOFT, 'CRP · RF · IgG · C3/C4'),
  thyroid: look('#4E9B8D', '#DFF3EF', 'TSH · FT4 · FT3 · TgAb'),
  autoantibody: look(C.rose, C.roseSoft, 'ANA · dsDNA · SSA · ANCA'),
  other: look(C.sky, C.skySoft, 'PT · APTT · INR · D-dimer'),
  urinalysis: look(C.amber, C.amberSoft, 'Protein · RBC · WBC · pH'),
  urine_protein: look(C.coral, C.coralSoft, 'UPCR · 24h protein · uACR'),
}
