/**
 * A line of a report as this laboratory always prints it. The last member tells the decimals, or that the
 * result is a grade of a urine strip or of an antibody blot, a dilution, or words.
 */
export type PrintedTest = readonly [
  /** The key of the value in `LabValues`, which is that of the indicator where the catalogue has one. */
  test: string,
  name: string,
  abbreviation: string | null,
  unit: string | null,
  range: string | null,
  form: number | 'strip' | 'blot' | 'titer' | 'words',
  more?: {
    /** The value in the printed unit is that in the usual one times this. */
    factor?: number
    /** Below and above it the laboratory prints the limit. */
    least?: number
    most?: number
    method?: string
    pattern?: string
  },
]

export type PanelName =
  | 'blood'
  | 'urine'
  | 'chemistry'
  | 'immunity'
  | 'dailyUrine'
  | 'antibodies'
  | 'clotting'
  | 'thyroid'
  | 'lymphocytes'

export interface Panel {
  reportType: string
  specimen: 'blood' | 'serum' | 'plasma' | 'urine'
  tests: readonly PrintedTest[]
}

export interface Laboratory {
  hospital: string
  department: string
  doctors: readonly string[]
  /** From negative upwards. */
  stripGrades: readonly string[]
  blotGrades: readonly string[]
  titers: readonly string[]
  /** The mark of a result within its range; others are marked H and L everywhere. */
  normalFlag: 'N' | null
  panels: Partial<Record<PanelName, Panel>>
}
