import {
  MEDICAL_RECORD_NOTES,
  type MedicalDocument,
  type MedicalRecord,
} from '@/reports/papers/material-records'
import { mergeJson, mergeNotes } from '@/store/merge-edits'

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
    if (MEDICAL_RECORD_NOTES.some((note) => note === name))
      return [name, mergeNotes(...(versions as Notes))]
    if (name !== 'sections') return [name, versions[2]]
    const texts = versions.map((sections) => JSON.stringify(sections))
    return [name, JSON.parse(mergeJson(...(texts as Notes))!)]
  })
  return Object.fromEntries(joined)
}
