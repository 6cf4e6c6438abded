import { seedAllTrendsTestData } from '@/dev-seed/all-trends-data'
import { getDb } from '@/store/local-db'
import { runUserMetricGroupingMigration } from '@/user-metrics/older-versions/grouping-migration'

export interface SampleSet {
  name: string
  /** What the record holds afterwards. */
  does: string
  run: () => Promise<unknown>
}

/** What a developer can fill the record of the signed-in account with. */
export const sampleSets: readonly SampleSet[] = [
  {
    name: 'Every kind of trend',
    does: 'Seven series: a number, grades, categories, free text, titers with their patterns, values beyond a bound, and two that share a trend.',
    run: async () => seedAllTrendsTestData(await getDb()),
  },
]

export async function runSampleSet({ run }: SampleSet) {
  await run()
  // Earlier results get their places on trends at the first sign-in, which was before these came.
  const isPlaced = await runUserMetricGroupingMigration({ force: true })
  if (!isPlaced) throw new Error('SAMPLE_RESULTS_NOT_PLACED')
}
