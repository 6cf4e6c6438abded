/** Does the work for each of the items, for three of them at the same time. The first failure is the outcome. */
export async function threeAtATime<Item>(
  items: readonly Item[],
  work: (item: Item) => Promise<unknown>,
) {
  const waiting = [...items]
  async function takeNext() {
    for (let item = waiting.shift(); item !== undefined; item = waiting.shift()) await work(item)
  }
  await Promise.all([takeNext(), takeNext(), takeNext()]).catch((error: unknown) => {
    waiting.length = 0
    throw error
  })
}
