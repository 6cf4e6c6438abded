/** Waits for reads that were all asked for at once: a write that comes meanwhile waits behind the last of them. */
export async function readTogether<Reads extends Record<string, Promise<unknown> | null>>(
  reads: Reads,
): Promise<{ [Name in keyof Reads]: Awaited<Reads[Name]> }> {
  const results = Object.entries(reads).map(async ([name, read]) => [name, await read])
  return Object.fromEntries(await Promise.all(results))
}
