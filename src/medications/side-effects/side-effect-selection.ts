import type { MedicationSource } from '@/medications/side-effects/side-effect-catalogue'
import { getMedicationSideEffectInfo } from '@/medications/side-effects/side-effect-matching'

/** An effect that the person's medicines may have. */
export interface MedicationSideEffectAssociation {
  effect: string
  medicationNames: string[]
  sources: MedicationSource[]
  /** The question of the check-in that already asks for it. */
  builtinSignalId: string | null
}

/** The effects felt of each medicine, by the name that the person gave it. */
export type MedicationSideEffectSelection = Record<string, string[]>

/** What a laboratory finds, an infection or a remark is nothing that a person ticks off. */
const NOT_FELT =
  /化验|血细胞|肝酶|胆固醇|血脂|血压|血糖|血钙|微克|掩盖|感染|支气管炎|疱疹|尿液变|对阳光更敏感/

const BUILTIN_SIGNALS: readonly [id: string, effect: RegExp][] = [
  ['sleep', /睡眠|失眠|嗜睡/],
  ['fatigue', /乏力|疲劳|困倦/],
  ['rash', /皮疹|红疹|红斑|荨麻疹/],
  ['fever', /发热|发烧|低热|高热/],
  ['jointDiscomfort', /关节.{0,4}(不适|疼痛)|(不适|疼痛).{0,4}关节/u],
  ['mouthUlcer', /口腔溃疡|口疮/],
  ['foamyOrBloodyUrine', /泡沫尿|血尿/],
]

export function getMedicationSideEffectCheckInAssociations(
  names: readonly string[],
): MedicationSideEffectAssociation[] {
  const byEffect = new Map<string, MedicationSideEffectAssociation>()
  for (const name of names) {
    const info = getMedicationSideEffectInfo(name)
    for (const effect of info?.commonEffects ?? []) {
      if (NOT_FELT.test(effect)) continue
      const [builtinSignalId = null] = BUILTIN_SIGNALS.find(([, asked]) => asked.test(effect)) ?? []
      const known = byEffect.get(effect)
      const association = known ?? { effect, medicationNames: [], sources: [], builtinSignalId }
      byEffect.set(effect, association)
      const { medicationNames, sources } = association
      if (!medicationNames.includes(info!.canonicalName)) medicationNames.push(info!.canonicalName)
      for (const source of info!.sources)
        if (!sources.some(({ url }) => url === source.url)) sources.push(source)
    }
  }
  return [...byEffect.values()]
}

/** The effects of one medicine that the check-in doesn't ask for elsewhere. */
export function listOfferedSideEffects(name: string): string[] {
  return getMedicationSideEffectCheckInAssociations([name])
    .filter(({ builtinSignalId }) => builtinSignalId === null)
    .map(({ effect }) => effect)
}

/** From the one list that older check-ins have. */
export function buildMedicationSideEffectSelection(
  names: readonly string[],
  effects: readonly string[],
): MedicationSideEffectSelection {
  return selectFor(names, (name) =>
    listOfferedSideEffects(name).filter((effect) => effects.includes(effect)),
  )
}

/** Drops what the day's medicines no longer offer. */
export function sanitizeMedicationSideEffectSelection(
  selection: MedicationSideEffectSelection,
  names: readonly string[],
): MedicationSideEffectSelection {
  const known = Object.keys(selection).filter((name) => names.includes(name))
  return selectFor(known, (name) => {
    const chosen = selection[name]
    const offered = listOfferedSideEffects(name)
    return Array.isArray(chosen)
      ? [...new Set(chosen)].filter((effect) => offered.includes(effect))
      : []
  })
}

export function flattenMedicationSideEffectSelection(
  selection: MedicationSideEffectSelection,
): string[] {
  return [...new Set(Object.values(selection).flat())]
}

function selectFor(names: readonly string[], effectsOf: (name: string) => string[]) {
  const entries = names.map((name) => [name, effectsOf(name)] as const)
  return Object.fromEntries(entries.filter(([, effects]) => effects.length > 0))
}
