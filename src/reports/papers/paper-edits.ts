import type { MedicalDocument, MedicalRecord } from '@/reports/papers/material-records'
import { mergeJson, mergeNotes } from '@/store/merge-edits'

const WRITTEN_TEXTS: readonly string[] = [
  'chiefComplaint',
  'presentIllness',
  'pastHistory',
  'diagnosis',
  'treatment',
  'notes',
] satisfies (keyof MedicalRecord)[]

type Note = string | null

/**
 * The edited fields of a medical paper, given as they were found too. In texts and passages that another phone has
 * written into meanwhile, the words of both stand.
 */
export function joinPaperEdits<Paper extends MedicalRecord | MedicalDocument>(
  stored: Paper,
  found: Partial<Paper>,
  edited: Partial<Paper>,
): Partial<Paper> {
  const joined = Object.entries<unknown>(edited).map(([name, next]) => {
    const [before, now] = [found, stored].map((paper) => Reflect.get(paper, name) ?? null)
    if (WRITTEN_TEXTS.includes(name)) return [name, mergeNotes(before, now, next as Note)]
    if (name !== 'sections') return [name, next]
    const json = mergeJson(JSON.stringify(before), JSON.stringify(now), JSON.stringify(next))
    return [name, JSON.parse(json!)]
  })
  return Object.fromEntries(joined)
}
