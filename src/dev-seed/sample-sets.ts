import { seedAllTrendsTestData } from '@/dev-seed/all-trends-data'
import { clearExportTestData, seedExportTestData } from '@/dev-seed/export-data'
import { clearOldLabPreviewSeedMarker, seedOldLabPreviewData } from '@/dev-seed/old-lab-preview'
import { leaveOlderFile } from '@/dev-seed/older-file'
import { seedPromoScreenshotData } from '@/dev-seed/promo-screenshot-data'
import { drawMissingReportPictures } from '@/dev-seed/report-pictures'
import { seedTenYears } from '@/dev-seed/ten-years'
import { captureAccountSession } from '@/store/account-session'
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
    name: 'Ten years',
    does: 'One invented life with lupus until today: some 350 reports of three hospitals, check-ins, medicines, visits and papers. Takes a minute or two. Only for a record without reports.',
    run: seedTenYears,
  },
  {
    name: 'Every kind of trend',
    does: 'Seven series: a number, grades, categories, free text, titers with their patterns, values beyond a bound, and two that share a trend.',
    run: async () => seedAllTrendsTestData(await getDb()),
  },
  {
    name: 'A year of visits',
    does: 'Four visits with their papers and 14 lab reports, five medications, check-ins of the last 45 days, notes on the timeline, and every kind of trend.',
    run: seedExportTestData,
  },
  {
    name: 'Remove the year of visits',
    does: 'Removes its rows again. The empty trends that the app made for its results stay, and the plans that it made from its papers.',
    run: clearExportTestData,
  },
  {
    name: 'Pictures for a store',
    does: 'A small record that looks right on screenshots: two reports, three trends, a visit, three medications and today’s check-in. Fails at the check-in when there is one already.',
    run: seedPromoScreenshotData,
  },
  {
    name: 'Earlier reports',
    does: '30 lab reports with 522 results, as an earlier version of the app saved them: some of their lines it didn’t know yet. Each account gets them once.',
    run: seedOldLabPreviewData,
  },
  {
    name: 'Allow earlier reports again',
    does: 'Forgets that this account has had them. Those that are there stay, and are written over.',
    run: async () => clearOldLabPreviewSeedMarker(captureAccountSession().userId!),
  },
  {
    name: 'An older file',
    does: 'Leaves a file of an earlier version beside the record, with two reports, a medicine and a day with a photo. The next start of the app brings them back.',
    run: leaveOlderFile,
  },
]

export async function runSampleSet({ run }: SampleSet) {
  await run()
  await drawMissingReportPictures()
  // Earlier results get their places on trends at the first sign-in, which was before these came.
  const isPlaced = await runUserMetricGroupingMigration({ force: true })
  if (!isPlaced) throw new Error('SAMPLE_RESULTS_NOT_PLACED')
}
