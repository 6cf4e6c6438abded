/** A public source that texts about lab values rest on. */
export interface EducationSource {
  /**
   * The key under which `EDUCATION_SOURCES` files the entry, so it has to be unique: of two
   * entries with the same id the later one replaces the earlier without an error. Whoever renames
   * an id must also change the places that name it, since they hold it as a plain string that the
   * compiler doesn't compare with this list.
   */
  id: string
  /**
   * Complete text, ready to show. The two helpers for test pages add the publisher and the full
   * stops themselves, so their callers pass a bare title: `Urinalysis` becomes `MedlinePlus.
   * Urinalysis. U.S. National Library of Medicine.`
   */
  citation: string
  /** Left out where no address could be confirmed. */
  url?: string
  /**
   * What sort of publication it is, apart from how it was read, which `accessedAs` tells. The
   * papers and guidelines below state their kind one by one, while the helpers fix it for the
   * entries that they make.
   */
  kind: 'guideline' | 'consensus' | 'study' | 'book' | 'lab_standard' | 'official_patient_resource'
  /**
   * How much of the source was at hand when it was checked. It is independent of `url`: the
   * Chinese guideline counts as read in full text although it has no address.
   */
  accessedAs: 'full_text' | 'official_abstract' | 'official_webpage'
  /** Where in the source the statements stand. */
  locator: string
  /**
   * Set to true in every entry below. The overview at the end picks its sources by id alone and
   * doesn't look at this flag, so an entry with false would still be listed there if its id were
   * named.
   */
  supportsMedicalClaims: boolean
  /** "YYYY-MM-DD" */
  checkedAt: string
}

/**
 * Makes the entry for a web page written for patients. The default check date applies when the
 * last argument is left out and also when it is `undefined`; `labTestPage` relies on this, as it
 * hands on its own optional date without testing it. A page that was checked again on another day
 * passes its date explicitly.
 */
function officialPatientResource(
  id: string,
  citation: string,
  url: string,
  locator: string,
  checkedAt = '2026-07-11',
): EducationSource {
  // Kind, way of access and the flag for medical claims are the same for each page made here. An
  // entry that needs another value for one of them has to be written out as an object in the list.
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

/** A page of MedlinePlus on one test. */
function labTestPage(id: string, title: string, path: string, checkedAt?: string): EducationSource {
  // `path` is only the last part of the address, without slashes, for example `uric-acid-test`;
  // the base and the closing slash are added here. The locator names the same three headings for
  // each page, so a page that is divided differently goes straight to `officialPatientResource`
  // with a locator of its own, as `medline_thyroid` does with `Summary`.
  return officialPatientResource(
    id,
    `MedlinePlus. ${title}. U.S. National Library of Medicine.`,
    `https://medlineplus.gov/lab-tests/${path}/`,
    'What is it used for?; What do the results mean?; Is there anything else I need to know?',
    checkedAt,
  )
}

/** A test in the catalogue of Mayo Clinic Laboratories. */
function labStandard(id: string, test: string, url?: string): EducationSource {
  // Unlike `labTestPage`, this takes the whole address, because the addresses in the catalogue
  // don't share one pattern. Without one, as for `mayo_anti_c1q` and `mayo_ama_m2`, the object
  // still has a `url` property that holds `undefined`, so code that reads it should test the value
  // and not whether the property exists. The check date is the same for each test made here and
  // can't be passed in.
  return {
    id,
    citation: `Mayo Clinic Laboratories. ${test}.`,
    url,
    kind: 'lab_standard',
    accessedAs: 'official_webpage',
    locator: 'Useful For; Clinical Information; Interpretation; Cautions',
    supportsMedicalClaims: true,
    checkedAt: '2026-07-11',
  }
}

/**
 * The full list from which the lookup by id is built. Papers and guidelines are written out
 * because their kind, access and locator vary; laboratory tests and patient pages go through the
 * helpers above, whose entries differ in little more than title and address. The order here has no
 * effect on a lookup by id, nor on the overview of the Metrics tab, which follows its own list of
 * ids.
 */
const SOURCES: EducationSource[] = [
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
    id: 'cn_sle_2025',
    citation:
      '中国系统性红斑狼疮诊疗指南（2025版）. Chinese guidelines for the diagnosis and treatment of systemic lupus erythematosus (2025 edition).',
    kind: 'guideline',
    accessedAs: 'full_text',
    locator: 'Assessment and follow-up of disease activity',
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
  {
    id: 'ro52_ro60',
    citation:
      'Robbins A, et al. Diagnostic utility of separate anti-Ro60 and anti-Ro52/TRIM21 antibody detection in autoimmune diseases. Front Immunol. 2019;10:444.',
    url: 'https://doi.org/10.3389/fimmu.2019.00444',
    kind: 'study',
    accessedAs: 'full_text',
    locator: 'Abstract; Results',
    supportsMedicalClaims: true,
    checkedAt: '2026-07-11',
  },
  {
    id: 'autoantibody_interpretation',
    citation:
      'Satoh M, et al. Clinical interpretation of antinuclear antibody tests in systemic rheumatic diseases. Mod Rheumatol. 2009;19(3):219-228.',
    kind: 'study',
    accessedAs: 'full_text',
    locator: 'Abstract; disease marker autoantibodies',
    supportsMedicalClaims: true,
    checkedAt: '2026-07-11',
  },
  {
    id: 'isth_apl_2024',
    citation:
      'Devreese KMJ, et al. An update on laboratory detection and interpretation of antiphospholipid antibodies for diagnosis of antiphospholipid syndrome: guidance from the ISTH-SSC Subcommittee on Lupus Anticoagulant/Antiphospholipid Antibodies. J Thromb Haemost. 2025;23(2):731-744.',
    url: 'https://doi.org/10.1016/j.jtha.2024.10.022',
    kind: 'consensus',
    accessedAs: 'full_text',
    locator: 'Laboratory detection; interpretation of results',
    supportsMedicalClaims: true,
    checkedAt: '2026-07-11',
  },
  labStandard(
    'mayo_lymphocyte_subsets',
    'Quantitative Lymphocyte Subsets: T, B, and Natural Killer (NK) Cells, Blood (TBBS)',
    'https://www.mayocliniclabs.com/test-catalog/overview/9336',
  ),
  labStandard(
    'mayo_igg_subclasses',
    'IgG Subclasses, Serum (IGGS)',
    'https://www.mayocliniclabs.com/test-catalog/overview/9259',
  ),
  labStandard(
    'mayo_beta2_microglobulin',
    'Beta-2-Microglobulin, Serum (B2M)',
    'https://www.mayocliniclabs.com/test-catalog/Overview/800084',
  ),
  labStandard(
    'mayo_pla2r',
    'Phospholipase A2 Receptor, Immunofluorescence, Serum (PLA2I)',
    'https://www.mayocliniclabs.com/test-catalog/overview/607367',
  ),
  labStandard('mayo_anti_c1q', 'Anti-C1q Antibodies, IgG, Serum (AC1Q)'),
  labStandard(
    'mayo_direct_antiglobulin',
    'Direct Antiglobulin Test (Polyspecific), Blood (DCTR)',
    'https://www.mayocliniclabs.com/test-catalog/Clinical+and+Interpretive/113489',
  ),
  labStandard('mayo_ama_m2', 'Mitochondrial Antibodies (M2), Serum (AMA)'),
  labStandard(
    'mayo_ribosomal_p',
    'Ribosome P Antibodies, IgG, Serum (RIB)',
    'https://www.mayocliniclabs.com/test-catalog/overview/87837',
  ),
  labStandard(
    'mayo_nucleosome',
    'Chromatin (Nucleosomal) Antibody (FCNAB)',
    'https://www.mayocliniclabs.com/test-catalog/overview/57737',
  ),
  labTestPage(
    'medline_lab_results',
    'How to Understand Your Lab Results',
    'how-to-understand-your-lab-results',
  ),
  labTestPage(
    'medline_cbc',
    'Complete Blood Count (CBC)',
    'complete-blood-count-cbc',
    '2026-07-30',
  ),
  labTestPage('medline_blood_differential', 'Blood Differential', 'blood-differential'),
  labTestPage('medline_reticulocyte', 'Reticulocyte Count', 'reticulocyte-count'),
  labTestPage('medline_haptoglobin', 'Haptoglobin (HP) Test', 'haptoglobin-hp-test'),
  labTestPage(
    'medline_immunoglobulins',
    'Immunoglobulins Blood Test',
    'immunoglobulins-blood-test',
  ),
  labTestPage('medline_ige', 'Allergy Blood Test', 'allergy-blood-test'),
  labTestPage('medline_complement', 'Complement Blood Test', 'complement-blood-test', '2026-07-30'),
  labTestPage(
    'medline_crp',
    'C-Reactive Protein (CRP) Test',
    'c-reactive-protein-crp-test',
    '2026-07-30',
  ),
  labTestPage(
    'medline_esr',
    'Erythrocyte Sedimentation Rate (ESR)',
    'erythrocyte-sedimentation-rate-esr',
  ),
  labTestPage('medline_rf', 'Rheumatoid Factor (RF) Test', 'rheumatoid-factor-rf-test'),
  labTestPage('medline_autoantibody', 'Autoantibody Testing', 'autoantibody-testing'),
  labTestPage('medline_urinalysis', 'Urinalysis', 'urinalysis'),
  labTestPage('medline_protein_urine', 'Protein in Urine', 'protein-in-urine', '2026-07-30'),
  labTestPage('medline_uacr', 'Microalbumin Creatinine Ratio', 'microalbumin-creatinine-ratio'),
  labTestPage('medline_creatinine', 'Creatinine Test', 'creatinine-test'),
  labTestPage(
    'medline_gfr',
    'Glomerular Filtration Rate (GFR) Test',
    'glomerular-filtration-rate-gfr-test',
  ),
  labTestPage('medline_bun', 'BUN (Blood Urea Nitrogen)', 'bun-blood-urea-nitrogen'),
  labTestPage('medline_uric_acid', 'Uric Acid Test', 'uric-acid-test'),
  labTestPage('medline_liver', 'Liver Function Tests', 'liver-function-tests'),
  labTestPage(
    'medline_cmp',
    'Comprehensive Metabolic Panel (CMP)',
    'comprehensive-metabolic-panel-cmp',
  ),
  labTestPage('medline_iron', 'Iron Tests', 'iron-tests'),
  labTestPage('medline_ferritin', 'Ferritin Blood Test', 'ferritin-blood-test'),
  labTestPage('medline_vitamin_b', 'Vitamin B Test', 'vitamin-b-test'),
  labTestPage('medline_lipids', 'Cholesterol Levels', 'cholesterol-levels'),
  labTestPage('medline_hba1c', 'Hemoglobin A1C (HbA1c) Test', 'hemoglobin-a1c-hba1c-test'),
  labTestPage('medline_vitamin_d', 'Vitamin D Test', 'vitamin-d-test'),
  labTestPage('medline_homocysteine', 'Homocysteine Test', 'homocysteine-test'),
  labTestPage('medline_ck', 'Creatine Kinase', 'creatine-kinase'),
  labTestPage('medline_blood_pressure', 'Measuring Blood Pressure', 'measuring-blood-pressure'),
  labTestPage('medline_coagulation', 'Coagulation Factor Tests', 'coagulation-factor-tests'),
  labTestPage(
    'medline_ptt',
    'Partial Thromboplastin Time (PTT) Test',
    'partial-thromboplastin-time-ptt-test',
    '2026-07-30',
  ),
  labTestPage('medline_ddimer', 'D-Dimer Test', 'd-dimer-test'),
  labTestPage('medline_thyroid_antibodies', 'Thyroid Antibodies', 'thyroid-antibodies'),
  labTestPage(
    'medline_anca',
    'Antineutrophil Cytoplasmic Antibodies (ANCA) Test',
    'antineutrophil-cytoplasmic-antibodies-anca-test',
  ),
  officialPatientResource(
    'medline_thyroid',
    'MedlinePlus. Thyroid Tests. U.S. National Library of Medicine.',
    'https://medlineplus.gov/thyroidtests.html',
    'Summary',
  ),
  officialPatientResource(
    'ucsf_aso',
    'UCSF Health. Antistreptolysin O titer.',
    'https://ucsfhealth.org/medical-tests/003522',
    'Definition; Why the Test is Performed; What Abnormal Results Mean',
  ),
]

/** By id. */
export const EDUCATION_SOURCES: Readonly<Partial<Record<string, EducationSource>>> =
  Object.fromEntries(SOURCES.map((source) => [source.id, source]))

/**
 * Ids to look up, in display order, which isn't the order of `SOURCES`: urinalysis comes before
 * autoantibodies here and after them there. They are plain strings, and the lookup below answers
 * an unknown one with an empty array, which `flatMap` flattens away. The eight ids give eight
 * sources now; if one were misspelt or its source removed, the overview would hold seven and no
 * error would tell. So a change to an id in `SOURCES` has to be made here as well.
 */
const METRICS_SOURCE_IDS = [
  'eular_monitoring_2010',
  'kdigo_ln_2024',
  'icap_patterns',
  'ana_recommendations',
  'medline_lab_results',
  'medline_cbc',
  'medline_urinalysis',
  'medline_autoantibody',
]

/** The sources behind the Metrics tab as a whole, in the order in which it lists them. */
export const METRICS_SOURCE_OVERVIEW: readonly EducationSource[] = METRICS_SOURCE_IDS.flatMap(
  (id) => EDUCATION_SOURCES[id] ?? [],
)
