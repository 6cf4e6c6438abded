/**
 * Does the work for each of the items, for three of them at the same time. After a failure no more begin; it is told
 * once those under way have ended.
 */
export async function threeAtATime<Item>(
  items: readonly Item[],
  work: (item: Item) => Promise<unknown>,
) {
  const waiting = [...items]
  const failures: unknown[] = []
  async function takeNext() {
    for (let item = waiting.shift(); item !== undefined; item = waiting.shift()) {
      try {
        await work(item)
      } catch (error) {
        failures.push(error)
        waiting.length = 0
      }
    }
  }
  await Promise.all([takeNext(), takeNext(), takeNext()])
  if (failures.length > 0) throw failures[0]
}
