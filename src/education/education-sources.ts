/** A public source that texts about lab values rest on. */
export interface EducationSource {
  id: string
  citation: string
  url?: string
  kind: 'guideline' | 'consensus' | 'study' | 'book' | 'lab_standard' | 'official_patient_resource'
  accessedAs: 'full_text' | 'official_abstract' | 'official_webpage'
  /** Where in the source the statements stand. */
  locator: string
  supportsMedicalClaims: boolean
  /** "YYYY-MM-DD" */
  checkedAt: string
}

function officialPatientResource(
  id: string,
  citation: string,
  url: string,
  locator: string,
  checkedAt = '2026-07-11',
): EducationSource {
  return {
    id,
    citation,
    url,
    kind: 'official_patient_resource',
    accessedAs: 'official_webpage',
    locator,
    supportsMedicalClaims: true,
    checkedAt,
  }
}

const LAB_TEST_PAGE =
  'What is it used for?; What do the results mean?; Is there anything else I need to know?'

/** The sources behind the Metrics tab as a whole, in the order in which it lists them. */
export const METRICS_SOURCE_OVERVIEW: readonly EducationSource[] = [
  {
    id: 'eular_monitoring_2010',
    citation:
      'Mosca M, et al. European League Against Rheumatism recommendations for monitoring patients with systemic lupus erythematosus in clinical practice and in observational studies. Ann Rheum Dis. 2010;69(7):1269-1274.',
    url: 'https://pmc.ncbi.nlm.nih.gov/articles/PMC2952401/',
    kind: 'guideline',
    accessedAs: 'full_text',
    locator:
      'Table 1: frequency of assessments; laboratory assessment; kidney monitoring; cardiovascular risk factors',
    supportsMedicalClaims: true,
    checkedAt: '2026-07-30',
  },
  {
    id: 'kdigo_ln_2024',
    citation:
      'KDIGO Lupus Nephritis Work Group. KDIGO 2024 Clinical Practice Guideline for the management of lupus nephritis. Kidney Int. 2024;105(1S):S1-S69.',
    url: 'https://kdigo.org/wp-content/uploads/2024/01/KDIGO-2024-Lupus-Nephritis-Guideline.pdf',
    kind: 'guideline',
    accessedAs: 'full_text',
    locator:
      'Figure 1, diagnosis of kidney involvement; Figure 3, measures to minimize the risk of complications',
    supportsMedicalClaims: true,
    checkedAt: '2026-07-11',
  },
  {
    id: 'icap_patterns',
    citation:
      'Damoiseaux J, et al. Clinical relevance of HEp-2 indirect immunofluorescent patterns: the International Consensus on ANA patterns (ICAP) perspective. Ann Rheum Dis. 2019;78(7):879-889.',
    url: 'https://doi.org/10.1136/annrheumdis-2018-214436',
    kind: 'consensus',
    accessedAs: 'full_text',
    locator: 'Abstract; nuclear patterns',
    supportsMedicalClaims: true,
    checkedAt: '2026-07-11',
  },
  {
    id: 'ana_recommendations',
    citation:
      'Tešija Kuna A, et al. Assessment of antinuclear antibodies (ANA): National recommendations on behalf of the Croatian society of medical biochemistry and laboratory medicine. Biochem Med (Zagreb). 2021;31(2):020502.',
    url: 'https://pmc.ncbi.nlm.nih.gov/articles/PMC8047791/',
    kind: 'consensus',
    accessedAs: 'full_text',
    locator: 'Indications for ANA testing; reporting and interpretation',
    supportsMedicalClaims: true,
    checkedAt: '2026-07-11',
  },
  officialPatientResource(
    'medline_lab_results',
    'MedlinePlus. How to Understand Your Lab Results. U.S. National Library of Medicine.',
    'https://medlineplus.gov/lab-tests/how-to-understand-your-lab-results/',
    LAB_TEST_PAGE,
  ),
  officialPatientResource(
    'medline_cbc',
    'MedlinePlus. Complete Blood Count (CBC). U.S. National Library of Medicine.',
    'https://medlineplus.gov/lab-tests/complete-blood-count-cbc/',
    LAB_TEST_PAGE,
    '2026-07-30',
  ),
  officialPatientResource(
    'medline_urinalysis',
    'MedlinePlus. Urinalysis. U.S. National Library of Medicine.',
    'https://medlineplus.gov/lab-tests/urinalysis/',
    LAB_TEST_PAGE,
  ),
  officialPatientResource(
    'medline_autoantibody',
    'MedlinePlus. Autoantibody Testing. U.S. National Library of Medicine.',
    'https://medlineplus.gov/lab-tests/autoantibody-testing/',
    LAB_TEST_PAGE,
  ),
]
