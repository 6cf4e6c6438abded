/** One line of a table that runs on Node and in the browser alike. */
export interface TestCase {
  name: string
  run(): Promise<unknown>
  /** What the run gives, or "fails: " and the code it fails with. */
  gives: unknown
}

export async function outcome(test: TestCase): Promise<unknown> {
  try {
    return await test.run()
  } catch (error) {
    return `fails: ${error instanceof Error ? error.message : String(error)}`
  }
}
