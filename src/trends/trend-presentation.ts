/** What the trend of a known antibody is for: to follow how active lupus is, or to diagnose it. */
export interface TrendPresentationProfile {
  projectKey: string
  trendRole: 'activity' | 'diagnostic'
  /** The dilutions to draw titers on. None is set yet: each trend is drawn on its own. */
  titerLadder: readonly number[]
}

const ACTIVITY_PROJECTS = ['anti_dsdna']
const DIAGNOSTIC_PROJECTS = [
  'ana',
  'anti_ssa',
  'anti_ssb',
  'anti_sm',
  'anti_u1_rnp',
  'anti_sm_rnp',
  'anti_ro52',
  'anti_ro60',
  'anticardiolipin_igg',
  'anticardiolipin_igm',
  'anticardiolipin_iga',
  'anti_beta2gpi_igg',
  'anti_beta2gpi_igm',
  'anti_beta2gpi_iga',
]

export function trendPresentationProfile(
  projectKey: string | null | undefined,
): TrendPresentationProfile | null {
  if (!projectKey) return null
  if (ACTIVITY_PROJECTS.includes(projectKey)) {
    return { projectKey, trendRole: 'activity', titerLadder: [] }
  }
  if (DIAGNOSTIC_PROJECTS.includes(projectKey)) {
    return { projectKey, trendRole: 'diagnostic', titerLadder: [] }
  }
  return null
}
