/** What a result looks like: a number, a grade, a category, a titer, or one part of an immune profile. */
export type ResultKind = 'quantitative' | 'ordinal' | 'nominal' | 'titer' | 'profile'

/** Whether a value belongs to every follow-up or answers particular questions. */
export type CatalogTier = 'routine' | 'context_specific'

/** A lab value that the app explains. */
export interface EducationIndicator {
  key: string
  name: string
  category: string
  valueType: 'numeric' | 'qualitative' | 'titer'
  specimen: 'serum' | 'blood' | 'plasma' | 'urine' | null
  unit: string | null
}

/** A text with the ids of the sources that it rests on. */
export interface EducationBlock {
  text: string
  sourceIds: string[]
}

export interface EducationResultGuide {
  kind: Exclude<ResultKind, 'quantitative'>
  title: string
  body: string
  stateLabel?: string
  categoryLabel?: string
  titerLabel?: string
  detectedLabel?: string
}

/** What people read about one lab value. */
export interface IndicatorEducationEntry {
  key: string
  resultKind: ResultKind
  catalogTier: CatalogTier
  /** Written for this value alone, or made from the texts of its family. */
  depth: 'authored' | 'template'
  whatItIs: EducationBlock
  whyItMoves?: EducationBlock
  followUpRole?: EducationBlock
  readTogether?: EducationBlock
  howToRead?: EducationBlock
  whenMethodMatters?: EducationBlock
  commonInfluences: EducationBlock[]
  nextVisitPrep: EducationBlock[]
  relatedIndicatorKeys: string[]
  /** Questions for the doctor. */
  doctorConversation: string[]
  reassurance?: EducationBlock
  resultGuide?: EducationResultGuide
  evidenceTier: 'established' | 'context_specific'
  /** "YYYY-MM-DD" */
  reviewedAt: string
  reviewStatus: 'source_reviewed'
}

/** The texts about one value as they were written. A text without sources of its own has `src`. */
export interface AuthoredEducationContent {
  /** What it is. */
  one: string
  /** Why it moves. */
  mech?: string
  srcMech?: string[]
  /** Its place in follow-up. */
  role: string
  srcRole?: string[]
  /** What is read beside it. */
  together?: string
  /** How to read it over time. */
  read?: string
  /** When the method matters. */
  method?: string
  /** What a result that sounds alarming doesn't mean. */
  calm?: string
  /** What else moves it. */
  infl?: string[]
  srcInfl?: string[][]
  /** What to do before the next test. */
  prep?: string[]
  srcPrep?: string[][]
  /** Related indicators. */
  rel?: string[]
  /** Questions for the doctor. */
  ask?: string[]
  tier?: CatalogTier
  kind?: ResultKind
  src: string[]
}

/** By indicator key. */
export type AuthoredEducationSet = Record<string, AuthoredEducationContent>

/** The short texts that stand for a value as long as nobody has written more, by indicator key. */
export type TemplateTexts = Partial<
  Record<
    string,
    {
      /** What is measured, a clause without a full stop. */
      measures: string
      /** What the result can show, a sentence. */
      note: string
      how?: string
      related?: string[]
      sources?: string[]
      tier?: CatalogTier
    }
  >
>
