import type {
  AuthoredEducationContent,
  CatalogTier,
  EducationBlock,
  EducationIndicator,
  EducationResultGuide,
  IndicatorEducationEntry,
  ResultKind,
} from '@/education/education-entry'

export const REVIEWED_AT_AUTHORED = '2026-07-30'
export const REVIEWED_AT_TEMPLATE = '2026-07-11'

const RESULT_GUIDES: Record<Exclude<ResultKind, 'quantitative'>, EducationResultGuide> = {
  ordinal: {
    kind: 'ordinal',
    title: '怎样看分级',
    body: '阴性、微量、+、++ 等是有顺序的实验室分级，不是等距数值。不同医院的等级不能直接当成同一把尺子比较。',
    stateLabel: '按原报告状态记录',
  },
  nominal: {
    kind: 'nominal',
    title: '怎样看分类',
    body: '这类结果是对外观或类别的描述，没有“越高越严重”的方向。回看时保留原词和采样背景更重要。',
    categoryLabel: '按原报告类别记录',
  },
  titer: {
    kind: 'titer',
    title: '怎样看滴度',
    body: '滴度常写成 1:80、1:160。它表示样本稀释后仍可检出的程度，不应当作普通小数计算差值，跨方法比较尤其要谨慎。',
    titerLabel: '保留比例和检测方法',
  },
  profile: {
    kind: 'profile',
    title: '怎样看免疫档案',
    body: '先看是否检出、检测方法和报告判定。它更像免疫学档案的一部分，单项阳性通常不能直接等同于病情变化。',
    detectedLabel: '记录检出状态与原报告数值',
  },
}

export function kindFor({ key, valueType, category }: EducationIndicator): ResultKind {
  if (valueType === 'titer' || key === 'ana_titer') return 'titer'
  if (key === 'urine_color' || key === 'urine_clarity') return 'nominal'
  if (valueType === 'numeric') return 'quantitative'
  return category === 'autoantibody' ? 'profile' : 'ordinal'
}

export function resultGuide(kind: ResultKind): EducationResultGuide | undefined {
  return kind === 'quantitative' ? undefined : RESULT_GUIDES[kind]
}

export function sourced(text: string, ...sourceIds: string[]): EducationBlock {
  return { text, sourceIds }
}

function entryFrame(key: string, kind: ResultKind, tier: CatalogTier) {
  return {
    key,
    resultKind: kind,
    catalogTier: tier,
    resultGuide: resultGuide(kind),
    evidenceTier: tier === 'routine' ? 'established' : tier,
    reviewStatus: 'source_reviewed',
  } as const
}

export interface TemplateEntryInput {
  indicator: EducationIndicator
  /** What is measured, a clause without a full stop. */
  measures: string
  /** What the result can show, a sentence. */
  note: string
  how?: string
  method?: string
  influences?: string[]
  related?: string[]
  tier?: CatalogTier
  definitionSources: string[]
}

/** An entry that only describes, made from the texts of the value's family. */
export function templateEntry(input: TemplateEntryInput): IndicatorEducationEntry {
  const block = (text: string) => sourced(text, ...input.definitionSources)
  return {
    ...entryFrame(input.indicator.key, kindFor(input.indicator), input.tier ?? 'routine'),
    depth: 'template',
    whatItIs: block(`${input.measures}。${input.note}`),
    howToRead: input.how ? block(input.how) : undefined,
    whenMethodMatters: input.method ? block(input.method) : undefined,
    commonInfluences: (input.influences ?? []).map(block),
    nextVisitPrep: [],
    relatedIndicatorKeys: input.related ?? [],
    doctorConversation: [],
    reviewedAt: REVIEWED_AT_TEMPLATE,
  }
}

export function buildAuthored(
  indicator: EducationIndicator,
  kind: ResultKind,
  content: AuthoredEducationContent,
): IndicatorEducationEntry {
  const { src, srcMech = src, srcRole = src } = content
  const block = (text: string | undefined, sourceIds = src) =>
    text ? sourced(text, ...sourceIds) : undefined
  const blocks = (texts: string[] = [], sources: string[][] = []) =>
    texts.map((text, index) => sourced(text, ...(sources[index] ?? src)))
  return {
    ...entryFrame(indicator.key, content.kind ?? kind, content.tier ?? 'routine'),
    depth: 'authored',
    whatItIs: sourced(content.one, ...src),
    whyItMoves: block(content.mech, srcMech),
    followUpRole: sourced(content.role, ...srcRole),
    readTogether: block(content.together, srcRole),
    howToRead: block(content.read),
    whenMethodMatters: block(content.method),
    commonInfluences: blocks(content.infl, content.srcInfl),
    nextVisitPrep: blocks(content.prep, content.srcPrep),
    relatedIndicatorKeys: content.rel ?? [],
    doctorConversation: content.ask ?? [],
    reassurance: block(content.calm),
    reviewedAt: REVIEWED_AT_AUTHORED,
  }
}

/** All texts of an entry that have sources, in the order in which these are numbered. */
export function educationBlocks(entry: IndicatorEducationEntry): EducationBlock[] {
  return [
    entry.whatItIs,
    entry.whyItMoves,
    entry.followUpRole,
    entry.readTogether,
    entry.howToRead,
    entry.whenMethodMatters,
    entry.reassurance,
    ...entry.commonInfluences,
    ...entry.nextVisitPrep,
  ].filter((block) => block !== undefined)
}
