import type { OpeningSteps } from '@/store/opening-steps'

/** The steps of the rooms above in the simplest form that does the same for the tests of this one. */
export const simpleOpeningSteps: OpeningSteps = {
  displayGroupSchema: `
    CREATE TABLE IF NOT EXISTS metric_display_groups (id TEXT PRIMARY KEY);
    CREATE TABLE IF NOT EXISTS metric_display_group_anchors (id TEXT PRIMARY KEY);`,
  deriveNormalizedReferenceRange({ rawReferenceRange }) {
    const [low, high] = (rawReferenceRange ?? '').split('-').map(Number)
    return Number.isFinite(low) && Number.isFinite(high) ? { low, high } : {}
  },
  correctMisreadRanges: async () => {},
  migrateLegacyPhysicalUserMetricGroups: async () => 0,
}
