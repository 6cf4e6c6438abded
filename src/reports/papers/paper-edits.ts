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

type Notes = Parameters<typeof mergeNotes>

/**
 * The edited fields of a medical paper, given as they were found too. In texts and passages that another phone has
 * written into meanwhile, the words of both stand.
 */
export function joinPaperEdits<Paper extends MedicalRecord | MedicalDocument>(
  stored: Paper,
  found: Partial<Paper>,
  edited: Partial<Paper>,
): Partial<Paper> {
  const joined = Object.keys(edited).map((name) => {
    const versions = [found, stored, edited].map(
      (paper: object) => Reflect.get(paper, name) ?? null,
    )
    if (WRITTEN_TEXTS.includes(name)) return [name, mergeNotes(...(versions as Notes))]
    if (name !== 'sections') return [name, versions[2]]
    const texts = versions.map((sections) => JSON.stringify(sections))
    return [name, JSON.parse(mergeJson(...(texts as Notes))!)]
  })
  return Object.fromEntries(joined)
}
