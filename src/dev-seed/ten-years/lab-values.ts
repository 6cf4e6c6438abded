/*
 * Computes what a laboratory would measure on a day from the activity of the illness, infections
 * and medicines. measureBlood and measureUrine each seed their own randomness with the day, so
 * calling them again gives the same values. Base values are varied by some percent, and sums,
 * ratios and grades are then derived from the varied ones, which keeps a report consistent. Draws
 * are taken in sequence, so a new vary call changes all values that are drawn after it on that
 * day.
 */
import {
  activityOn,
  infectionOn,
  type LifeCourse,
  startOfMonth,
  type Visit,
} from '@/dev-seed/ten-years/life-course'
import { type MedicineKey, takesOn } from '@/dev-seed/ten-years/medicines'
import { seededRandom } from '@/dev-seed/ten-years/seeded-random'

/**
 * What the laboratory finds on one day: numbers in the usual unit of their indicator, grades from 0 for
 * negative, dilutions by their second number, and words. Named by the indicator's key where it has one.
 */
export type LabValues = Record<string, number | string>

/**
 * Age on day 0, needed for the filtration rate.
 */
const AGE_AT_FIRST = 27

/**
 * How strongly each kind of infection shows in the blood. It scales several values at once: a
 * chest infection adds 68 * 0.8 = 54 to CRP and 6 * 0.8 = 4.8 to the neutrophils.
 */
const INFLAMMATION = { cold: 0.12, chest: 0.8, bladder: 0.35, stomach: 0.2 }

/** The values of one day hang together: whole and parts add up, and what is calculated follows. */
export function measureBlood(life: LifeCourse, { day }: Visit): Record<string, number> {
  const random = seededRandom(`blood ${day}`)
  // Varies in proportion to the value, so 0 stays 0. A draw of -2 turns 100 into 98.
  const vary = (value: number, percent: number) => value * (1 + random.around(percent) / 100)
  const { kidney, joints, blood, overall } = activityOn(day)
  // What was taken until yesterday shows in today's blood.
  const prednisone = life.prednisoneOn(day - 1)
  const infection = infectionOn(day)
  const inflamed = infection ? INFLAMMATION[infection.kind] : 0
  const takes = (medicine: MedicineKey) => takesOn(life, medicine, day - 1)
  // Azathioprine is asked first, so its 0.6 counts if both were taken on one day.
  const suppressed = takes('azathioprine') ? 0.6 : takes('mycophenolate') ? 0.25 : 0
  const liverStrain = strainOfAzathioprine(day)

  // The order of these calls is the order of the draws. Swapping two of them changes the values of
  // both groups.
  return {
    ...countCells(),
    ...measureKidneys(),
    ...measureProteins(),
    ...measureChemistry(),
    ...measureImmunity(),
    ...measureClotting(),
    ...measureThyroid(),
  }

  function countCells(): Record<string, number> {
    // The floor keeps a severe day from reaching zero or less. With blood activity 0.5 and 20 of
    // prednisone alone, the mean is 1.85 - 0.575 - 0.18 = 1.095.
    const lymphocytes = Math.max(
      0.42,
      vary(1.85 - 1.15 * blood - 0.009 * prednisone - 0.3 * suppressed - 0.2 * inflamed, 9),
    )
    const monocytes = vary(0.38 + 0.15 * inflamed, 12)
    const eosinophils = vary(prednisone >= 15 ? 0.02 : 0.11, 25)
    const basophils = vary(0.025, 20)
    // Prednisone raises neutrophils while it lowers lymphocytes: 40 of it adds 4.8 to the 3.3. The
    // share of an infection varies by itself, and the floor applies to the sum.
    const neutrophils = Math.max(
      1.15,
      vary(3.3 - 2.2 * blood + 0.12 * prednisone - 0.7 * suppressed - 0.9 * liverStrain, 9) +
        vary(6 * inflamed, 10),
    )
    // The total is added up from the five kinds and not varied again, so the percentages below
    // make 100.
    const wbc = lymphocytes + monocytes + eosinophils + basophils + neutrophils
    const percent = (count: number) => (count / wbc) * 100

    const hgb = vary(129 - 26 * blood - 13 * kidney, 2)
    const volume = vary(takes('azathioprine') ? 95 : 90, 1)
    const concentration = vary(331, 0.8)
    // Only haemoglobin, cell volume and concentration are drawn; the rest follows as on a real
    // counter. 129 at 331 gives a hematocrit of 39.0, and at volume 90 that makes 39.0 * 10 / 90 =
    // 4.33 red cells.
    const hematocrit = (hgb / concentration) * 100
    const rbc = (hematocrit * 10) / volume
    const width = vary(12.9 + 1.6 * blood, 2)
    const plt = vary(218 - 128 * blood + 25 * inflamed - 40 * liverStrain, 5)
    const plateletVolume = vary(10.3 + 0.9 * blood, 3)
    const reticulocytes = vary(1.25 + 0.5 * blood, 12)
    return {
      wbc,
      neutrophil_count: neutrophils,
      lymphocyte_count: lymphocytes,
      monocyte_count: monocytes,
      eosinophil_count: eosinophils,
      basophil_count: basophils,
      neutrophil_pct: percent(neutrophils),
      lymphocyte_pct: percent(lymphocytes),
      monocyte_percentage: percent(monocytes),
      eosinophil_percentage: percent(eosinophils),
      basophil_percentage: percent(basophils),
      rbc_blood: rbc,
      hgb,
      hematocrit,
      mean_corpuscular_volume: volume,
      mean_corpuscular_hemoglobin: hgb / rbc,
      mean_corpuscular_hemoglobin_concentration: concentration,
      red_cell_distribution_width: width,
      red_cell_width_sd: width * volume * 0.0365,
      plt,
      mean_platelet_volume: plateletVolume,
      platelet_crit: (plt * plateletVolume) / 10_000,
      platelet_distribution_width: vary(12.2, 6),
      platelet_large_cell_ratio: vary(27 + 4 * blood, 6),
      reticulocyte_pct: reticulocytes,
      reticulocyte_count: (reticulocytes / 100) * rbc * 1000,
      nucleated_rbc_count: 0,
      nucleated_rbc_pct: 0,
      ...countLymphocytes(lymphocytes * 1000),
    }
  }

  // Gets cells per microlitre, hence the factor of 1000 at the call: 1.5 becomes 1500. The shares
  // are fractions of that.
  function countLymphocytes(all: number): Record<string, number> {
    const helpers = vary(0.37 - 0.08 * blood, 5)
    const killers = vary(0.265, 5)
    const bCells = vary(takes('belimumab') ? 0.035 : 0.12, 8)
    // The extra 0.04 stands for CD3 cells counted as neither CD4 nor CD8, so CD3 exceeds their
    // sum: 0.37 + 0.265 + 0.04 = 0.675. With B cells at 0.12 and NK cells at 0.13 the whole stays
    // below 1.
    return {
      cd3_count: all * (helpers + killers + 0.04),
      cd3_percentage: (helpers + killers + 0.04) * 100,
      cd4_count: all * helpers,
      cd4_percentage: helpers * 100,
      cd8_count: all * killers,
      cd8_percentage: killers * 100,
      cd4_cd8_ratio: helpers / killers,
      cd19_count: all * bCells,
      cd19_percentage: bCells * 100,
      nk_cell_count: all * 0.13,
      nk_cell_percentage: 13,
    }
  }

  function measureKidneys(): Record<string, number> {
    // The exponent keeps mild activity nearly invisible: 0.5 gives 53 + 40 * 0.41 = 69, full
    // activity 93.
    const creatinine = vary(53 + 40 * kidney ** 1.3, 3)
    const age = AGE_AT_FIRST + day / 365.25
    // Creatinine in mg/dL over 0.7, as the CKD-EPI equation for women wants it. Above 1 the
    // steeper exponent applies. At 53 the ratio is 0.86, which at age 27 gives about 125.
    const ratio = creatinine / 88.4 / 0.7
    return {
      creatinine,
      egfr: 144 * ratio ** (ratio > 1 ? -1.209 : -0.329) * 0.993 ** age,
      bun: vary(4.4 + 3.6 * kidney + 0.025 * prednisone, 8),
      uric_acid: vary(272 + 135 * kidney, 5),
      cystatin_c: vary(0.76 + 0.55 * kidney + 0.003 * prednisone, 4),
      beta2_microglobulin_serum: vary(1.6 + 1.7 * overall, 5),
    }
  }

  function measureProteins(): Record<string, number> {
    // Active joints or blood raise IgG, but the kidneys lose it: joint activity of 0.5 gives 15.1
    // with quiet kidneys, while full kidney activity leaves 11.6 - 4.8 = 6.8.
    const igg = vary(
      11.6 + 7 * Math.max(joints, blood) * (1 - kidney) - 4.8 * kidney - 2 * suppressed,
      3,
    )
    const albumin = vary(44.5 - 19 * kidney - 2.5 * blood, 2)
    // Built on the varied IgG, so that globulin and total protein move with it.
    const globulin = 15.2 + igg
    return {
      igg,
      iga: vary(2.35 + 0.4 * blood, 4),
      igm: vary(1.12 - 0.25 * suppressed, 5),
      ige: vary(38, 12),
      albumin,
      globulin,
      total_protein: albumin + globulin,
      ag_ratio: albumin / globulin,
      prealbumin: vary(256 - 80 * overall, 5),
    }
  }

  function measureChemistry(): Record<string, number> {
    // At the peak of the strain this is 17 + 112 = 129. AST is computed from it, so the two rise
    // together.
    const alt = vary(17 + 112 * liverStrain, 14)
    const bilirubin = vary(10.2, 14)
    const conjugated = bilirubin * 0.31
    const cholesterol = vary(4.35 + 2.7 * kidney ** 1.2 + 0.015 * prednisone, 4)
    const triglycerides = vary(1.05 + 1.1 * kidney + 0.014 * prednisone, 12)
    const hdl = vary(1.42 - 0.15 * kidney, 5)
    // The mean that follows the kidneys, used here only to lower calcium along with albumin: at
    // 0.5 it is 35, and calcium 2.3 - 9.5 * 0.02 = 2.11.
    const albumin = 44.5 - 19 * kidney
    const sodium = vary(140, 0.8)
    const chloride = vary(104, 0.9)
    const bicarbonate = vary(24.6, 4)
    // Calculated results take no variation of their own, so they can be checked on paper: the
    // anion gap is 140 - 104 - 24.6 = 11.4, and LDL is 4.35 - 1.42 - 1.05 / 2.2 = 2.45.
    return {
      alt,
      ast: vary(10 + alt * 0.55, 8),
      ggt: vary(16 + 38 * liverStrain, 10),
      alp: vary(62 + 15 * liverStrain, 6),
      total_bilirubin: bilirubin,
      direct_bilirubin: conjugated,
      indirect_bilirubin: bilirubin - conjugated,
      bile_acids: vary(3.4 + 6 * liverStrain, 20),
      cholinesterase: vary(7600 + 2300 * kidney, 5),
      adenosine_deaminase: vary(10 + 8 * overall, 8),
      total_cholesterol: cholesterol,
      triglycerides,
      hdl,
      ldl: cholesterol - hdl - triglycerides / 2.2,
      glucose: vary(4.85 + 0.028 * prednisone, 5),
      hba1c: vary(5.3 + 0.012 * prednisone, 2),
      sodium,
      potassium: vary(takes('irbesartan') ? 4.25 : 4.05, 4),
      chloride,
      calcium: vary(2.3 - (44.5 - albumin) * 0.02, 1.5),
      phosphorus: vary(1.14, 7),
      magnesium: vary(0.87, 4),
      bicarbonate,
      anion_gap: sodium - chloride - bicarbonate,
      ck: vary(68, 20),
      ck_mb: vary(11, 12),
      ldh: vary(168 + 75 * blood, 5),
      hydroxybutyrate_dehydrogenase: vary(124 + 52 * blood, 5),
      apolipoprotein_a1: vary(1.38, 6),
      apolipoprotein_b: vary(0.55 + 0.085 * cholesterol, 5),
      lipoprotein_a: vary(118, 9),
      ast_alt_ratio: (10 + alt * 0.55) / alt,
      homocysteine: vary(9.4 + 4 * kidney, 7),
      vitamin_d: vary(takes('calcium') ? 68 : 39, 12),
    }
  }

  function measureImmunity(): Record<string, number> {
    // Grows exponentially: 38 at rest, 188 at kidney activity 0.5 and 357 at 0.7. The qualitative
    // grade is read from this same number, so these give 0, 1 and 2.
    const antiDna = vary(38 * Math.exp(3.2 * Math.max(kidney, 0.8 * blood)), 9)
    // Complement falls as activity rises, from 1.05 to 0.72 at an overall activity of 0.5. The
    // antibodies with a fixed grade don't follow the illness, and ana doesn't drop below 1 even in
    // quiet times.
    return {
      c3: vary(1.05 - 0.66 * overall + 0.08 * inflamed, 4),
      c4: Math.max(0.022, vary(0.205 - 0.175 * overall, 6)),
      ch50: vary(44 - 27 * overall, 5),
      complement_c1q: vary(196 - 62 * overall, 4),
      crp: vary(1.1 + 9 * joints + 5 * blood + 68 * inflamed, 16),
      esr: vary(10 + 46 * overall + 30 * inflamed, 9),
      ferritin: vary(58 + 150 * overall, 8),
      anti_dsdna_quantitative: antiDna,
      anti_dsdna_qualitative: antiDna > 300 ? 2 : antiDna > 100 ? 1 : 0,
      anti_c1q_antibody: vary(2.5 + 75 * kidney, 8),
      anti_nucleosome_antibody: vary(6 + 110 * overall, 10),
      anti_histone_antibody: vary(8 + 45 * overall, 10),
      anti_cardiolipin_igg: vary(4.1, 20),
      anti_cardiolipin_igm: vary(3.2, 20),
      anti_beta2gp1_igg: vary(3.6, 20),
      anti_beta2gp1_igm: vary(2.9, 20),
      rheumatoid_factor: vary(9, 12),
      antistreptolysin: vary(62, 10),
      hs_crp: vary(0.9 + 6 * joints + 4 * blood, 16),
      ana: overall > 0.3 ? 2 : 1,
      ana_titer: overall > 0.45 ? 2 : overall > 0.12 ? 1 : 0,
      anti_sm: 1,
      anti_rnp: 0,
      anti_ssa: 2,
      ro52: 2,
      anti_ssb: 0,
      anti_ribosomal_p: overall > 0.4 ? 1 : 0,
      anti_jo1: 0,
      anti_scl70: 0,
      anti_centromere: 0,
      ama_m2: 0,
      lupus_anticoagulant: 0,
      direct_coombs: blood > 0.6 ? 1 : 0,
    }
  }

  function measureClotting(): Record<string, number> {
    const pt = vary(11.5, 3)
    return {
      pt,
      pt_inr: (pt / 11.6) ** 1.05,
      aptt: vary(29.5, 4),
      thrombin_time: vary(14.8, 4),
      fibrinogen: vary(2.75 + 1.7 * overall, 5),
      d_dimer: vary(0.24 + 1.1 * kidney + 0.3 * inflamed, 15),
    }
  }

  function measureThyroid(): Record<string, number> {
    return {
      tsh: vary(2.3, 18),
      ft3: vary(4.7, 6),
      ft4: vary(15.8, 6),
      t3: vary(1.6, 7),
      t4: vary(96, 6),
      tpoab: vary(9, 15),
      tgab: vary(13, 15),
    }
  }
}

/** Her liver and marrow bore azathioprine for a year and a half, then no longer. */
function strainOfAzathioprine(day: number) {
  // Tied to the calendar and not to the medicine list, so it has to be moved by hand if
  // azathioprine is stopped at another time.
  const months = (day - startOfMonth(20)) / 30
  // A triangle: 1 at the start of month 20, 0 from 48 days before and after. At 24 days it is 0.5,
  // which puts ALT near 73.
  return Math.max(0, 1 - Math.abs(months) / 1.6)
}

export function measureUrine({ day }: Visit): LabValues {
  const random = seededRandom(`urine ${day}`)
  const vary = (value: number, percent: number) => value * (1 + random.around(percent) / 100)
  const { kidney } = activityOn(day)
  const hasBladderInfection = infectionOn(day)?.kind === 'bladder'

  // Steeper than linear, so slight activity leaks little: 0.5 gives about 137, full activity 337.
  const ratio = vary(7.5 + 330 * kidney ** 1.35, 12)
  const creatinine = vary(9.4, 28)
  // A product, so the three printed values agree. A ratio of 137 at creatinine 9.4 makes 1288,
  // which is grade 3 below.
  const protein = ratio * creatinine
  // A bladder infection adds a fixed amount after the variation. The cell shape below leaves such
  // days out, so those cells aren't taken for a sign of the kidneys.
  const redCells = vary(4.5 + 210 * kidney ** 1.5, 18) + (hasBladderInfection ? 60 : 0)
  const whiteCells = vary(6 + 22 * kidney, 18) + (hasBladderInfection ? 420 : 0)
  // Counts the limits reached, the limit itself included: 30 red cells pass 17 and 25 and give
  // grade 2.
  const grade = (value: number, limits: number[]) => limits.filter((limit) => value >= limit).length
  // Some properties draw as they are evaluated, so their order here matters as much as that of the
  // lines above.
  return {
    upcr: ratio,
    urine_creatinine: creatinine,
    urine_protein_quantitative: protein,
    urine_micro_albumin: protein * (kidney > 0.1 ? 0.68 : 0.15),
    urine_protein_24h: vary(ratio * 8.8, 6),
    urine_volume_24h: vary(1750, 12),
    urine_protein_qualitative: grade(protein, [150, 300, 1000, 3000]),
    urine_occult_blood: grade(redCells, [17, 25, 80, 200]),
    urine_leukocyte_esterase: grade(whiteCells, [26, 75, 125, 500]),
    urine_nitrite: hasBladderInfection ? 2 : 0,
    urine_glucose: 0,
    urine_ketones: 0,
    urine_bilirubin: 0,
    urine_urobilinogen: 0,
    urine_vitamin_c: 0,
    urine_specific_gravity: 1.004 + creatinine * 0.0012,
    urine_ph: random.pick([5.5, 6, 6, 6.5, 6.5, 7]),
    urine_color: creatinine > 11 ? '黄色' : '淡黄色',
    urine_clarity: hasBladderInfection ? '混浊' : redCells > 90 ? '微混' : '清亮',
    rbc_urine: redCells,
    wbc_urine: whiteCells,
    urine_epithelium: vary(6, 40),
    urine_bacteria: hasBladderInfection ? vary(5200, 20) : vary(60, 45),
    urine_conductivity: 6 + creatinine * 1.1,
    urine_casts: kidney > 0.35 ? '颗粒管型 1-2/LP' : '未见',
    hyaline_casts: vary(0.3 + 1.6 * kidney, 30),
    rbc_cast: kidney > 0.55 ? 1 : 0,
    urine_crystals: random.chance(0.12) ? '草酸钙结晶 少量' : '未见',
    urine_yeast: 0,
    urine_mucus: '少量',
    red_cell_shape:
      redCells > 60 && !hasBladderInfection ? '变形红细胞为主，约占80%' : '红细胞数量少，未作分类',
  }
}
