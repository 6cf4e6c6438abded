import type { EducationBlock, IndicatorEducationEntry } from '@/education/education-entry'
import { EDUCATION_SOURCES } from '@/education/education-sources'
import { educationBlocks } from '@/education/entry-builders'

/** What no text for patients may say: a diagnosis, a forecast, or advice on treatment. */
const FORBIDDEN_EDUCATION_PHRASES = [
  /代表复发/,
  /说明病情活动/,
  /预测.{0,4}(复发|恶化)/,
  /可以确诊/,
  /可以排除/,
  /调整(治疗|用药)/,
  /(加|减|停|换)药/,
  /越(高|低)越(严重|好)/,
  /(你|您)的?(病情|狼疮).{0,6}(活动|复发|加重)/,
  /一定(是|会|有)/,
  /必须(立即|马上)/,
  /建议(服用|使用|加大|停用)/,
]

/** A text that stands under more values than this says nothing about any of them. */
const EDUCATION_REPEAT_LIMIT = 20

const DATE = /^\d{4}-\d{2}-\d{2}$/
const ACCESS_MODES = ['full_text', 'official_abstract', 'official_webpage']

/** All that is wrong with the texts, for whoever writes them. */
export function validateEducationCatalog(
  catalog: ReadonlyMap<string, IndicatorEducationEntry | undefined>,
  expectedKeys: readonly string[],
): string[] {
  const expected = new Set(expectedKeys)
  const entries = [...catalog].flatMap(([key, entry]) => (entry ? [[key, entry] as const] : []))
  const uses = new Map<string, number>()
  for (const [, entry] of entries) {
    for (const { text } of educationBlocks(entry)) uses.set(text, (uses.get(text) ?? 0) + 1)
  }
  return [
    ...expectedKeys
      .filter((key) => !catalog.get(key))
      .map((key) => `${key}: missing education entry`),
    ...[...catalog.keys()]
      .filter((key) => !expected.has(key))
      .map((key) => `${key}: orphan education entry`),
    ...entries.flatMap(([key, entry]) =>
      [
        ...(entry.key === key ? [] : ['entry key mismatch']),
        ...shapeProblems(entry),
        ...(entry.depth === 'authored' ? authoredProblems(entry) : templateProblems(entry)),
        ...entry.relatedIndicatorKeys.flatMap((related) => [
          ...(expected.has(related) ? [] : [`unknown related key ${related}`]),
          ...(related === key ? ['self-referencing related key'] : []),
        ]),
        ...educationBlocks(entry).flatMap(blockProblems),
        ...entry.doctorConversation.flatMap((question) =>
          forbiddenPhrases(question).map((phrase) => `forbidden phrase in question ${phrase}`),
        ),
      ].map((problem) => `${key}: ${problem}`),
    ),
    ...[...uses]
      .filter(([, count]) => count > EDUCATION_REPEAT_LIMIT)
      .map(([text, count]) => `repeated ${count}x across indicators: ${text.slice(0, 30)}…`),
  ]
}

/** The problems whose condition holds, in order. */
function found(problems: [condition: boolean, problem: string][]): string[] {
  return problems.filter(([condition]) => condition).map(([, problem]) => problem)
}

function shapeProblems({ resultGuide, resultKind, reviewedAt }: IndicatorEducationEntry) {
  return found([
    [!!resultGuide && resultGuide.kind !== resultKind, 'result guide mismatch'],
    [
      resultKind === 'quantitative' && !!resultGuide,
      'quantitative results must not carry a shape guide',
    ],
    [!DATE.test(reviewedAt), 'invalid reviewedAt'],
  ])
}

function authoredProblems(entry: IndicatorEducationEntry) {
  return found([
    [!entry.whyItMoves, 'authored entry must explain why the value moves'],
    [!entry.followUpRole, 'authored entry must state its follow-up role'],
    [entry.nextVisitPrep.length === 0, 'authored entry must give next-visit prep'],
    [entry.doctorConversation.length === 0, 'authored entry must give a real question'],
  ])
}

function templateProblems(entry: IndicatorEducationEntry) {
  return found([
    [!!entry.followUpRole, 'template entry must not carry a follow-up role'],
    [!!entry.whyItMoves, 'template entry must not carry a mechanism claim'],
    [entry.nextVisitPrep.length > 0, 'template entry must not carry prep advice'],
    [entry.doctorConversation.length > 0, 'template entry must not carry questions'],
  ])
}

function blockProblems({ text, sourceIds }: EducationBlock) {
  const supportsClaims = sourceIds.some((id) => EDUCATION_SOURCES[id]?.supportsMedicalClaims)
  return [
    ...(sourceIds.length === 0 ? ['unsourced content block'] : []),
    ...sourceIds.flatMap(sourceProblems),
    ...(supportsClaims ? [] : ['content block lacks a claim-supporting source']),
    ...forbiddenPhrases(text).map((phrase) => `forbidden phrase ${phrase}`),
  ]
}

function sourceProblems(id: string) {
  const source = EDUCATION_SOURCES[id]
  if (!source) return [`unknown source ${id}`]
  return found([
    [!source.locator.trim(), `source ${id} missing locator`],
    [!DATE.test(source.checkedAt), `source ${id} invalid checkedAt`],
    [!!source.url && !source.url.startsWith('https://'), `source ${id} requires HTTPS`],
    [!ACCESS_MODES.includes(source.accessedAs), `source ${id} unsupported access mode`],
  ])
}

function forbiddenPhrases(text: string) {
  return FORBIDDEN_EDUCATION_PHRASES.filter((phrase) => phrase.test(text)).map(String)
}
