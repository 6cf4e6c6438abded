import { files } from '@/platform/files'

/** Hashes a file, and refuses the hash when the file was another one before and after. */
export async function hashUnchanged(
  uri: string,
  hash: (uri: string) => Promise<string>,
): Promise<string> {
  const before = await files.info(uri)
  if (before?.kind !== 'file') throw new Error('FILE_NOT_FOUND')
  const result = await hash(uri)
  const after = await files.info(uri)
  if (after?.size !== before.size || after.modifiedMs !== before.modifiedMs) {
    throw new Error('LOCAL_ASSET_CHANGED_DURING_HASH')
  }
  return result
}
