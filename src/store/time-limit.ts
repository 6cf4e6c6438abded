/** Gives up waiting after the time; the work itself goes on. */
export async function waitAtMost<Result>(
  limitMs: number,
  work: Promise<Result>,
  failure: Error,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(failure), limitMs)
  })
  try {
    return await Promise.race([work, tooLate])
  } finally {
    clearTimeout(timer)
  }
}
