import { isSameJson, type JsonPathEdit, type RecordPatch } from '@/store/record-patch'

// What a patch says only to join what two phones have written apart: the texts and lists that an edit began from, and
// the row that stands for another one. Older services pass it by.

export function withoutJoiningKeys(patch: RecordPatch): RecordPatch {
  const { __base, __merged_into, __json: edited, ...values } = patch
  if (!edited) return values
  const columns = Object.entries(edited as Record<string, JsonPathEdit[]>)
  const plain = columns.map(([column, edits]) => [column, edits.map(withoutListBase)])
  return { ...values, __json: Object.fromEntries(plain) }
}

function withoutListBase(edit: JsonPathEdit): JsonPathEdit {
  const { listBase: _, ...plain } = edit
  return plain
}

export const usesJoiningKeys = (patch: RecordPatch) => !isSameJson(patch, withoutJoiningKeys(patch))
