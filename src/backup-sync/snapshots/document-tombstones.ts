import { keyValue } from '@/platform/key-value'
import { parseStoredJson } from '@/store/stored-json'
import { createQueue } from '@/store/write-queue'

// Medical documents that earlier versions of the app deleted on this phone. As long as the service's copy
// still holds them, it may not be put in place of the record.

const turns = createQueue()

export function medicalDocumentDeletionTombstoneKey(userId: string) {
  return `medical_document_deletions_v1:${userId}`
}

export function listMedicalDocumentDeletionTombstones(userId: string): Promise<string[]> {
  return turns(() => readIds(userId))
}

export function removeMedicalDocumentDeletionTombstones(userId: string, ids: readonly string[]) {
  if (ids.length === 0) return Promise.resolve()
  const key = medicalDocumentDeletionTombstoneKey(userId)
  return turns(async () => {
    const left = (await readIds(userId)).filter((id) => !ids.includes(id))
    if (left.length === 0) await keyValue.remove(key)
    else await keyValue.set(key, JSON.stringify({ version: 1, ids: left }))
  })
}

async function readIds(userId: string): Promise<string[]> {
  const text = await keyValue.get(medicalDocumentDeletionTombstoneKey(userId))
  const stored = parseStoredJson(text) as { version?: unknown; ids?: unknown } | null
  if (stored?.version !== 1 || !Array.isArray(stored.ids)) return []
  const ids = stored.ids.filter((id): id is string => typeof id === 'string' && id !== '')
  return [...new Set(ids)]
}
