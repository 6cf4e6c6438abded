import { type apiClient, isRequestFailure } from '@/account/api-client'
import { readEntries, readEntry } from '@/account/received'
import { buildLegacySummaryRequest, type SummaryRequest } from '@/export/summary/summary-request'
import { isRecord } from '@/store/stored-json'

/** One line of a draft, with the facts that it rests on. */
export interface AiVisitDraftItem {
  text: string
  evidenceIds: string[]
}

export interface AiVisitDraftSection {
  kind: 'labs' | 'symptoms' | 'medications' | 'events'
  items: AiVisitDraftItem[]
}

export interface AiVisitDraft {
  /** What the summary covers. */
  overview?: AiVisitDraftItem
  sections: AiVisitDraftSection[]
  /** For the doctor. */
  questions: AiVisitDraftItem[]
  caveats: string[]
}

export interface EvidenceFact {
  id: string
  label: string
  valueText: string
}

export interface SummaryResponse {
  draft: AiVisitDraft
  evidence: { facts: EvidenceFact[] }
  /** "model", or whatever else made it from rules. */
  generatedBy: string
}

/** Asks for a draft. A service that doesn't know the present form of the question gets the earlier one. */
export async function requestSummaryWithV2Fallback(
  client: Pick<typeof apiClient, 'post'>,
  request: SummaryRequest,
): Promise<SummaryResponse> {
  try {
    return readSummary((await client.post('/summary/generate-v2', request)).data)
  } catch (error) {
    if (!isRequestFailure(error, 404)) throw error
    const legacy = buildLegacySummaryRequest(request)
    return readSummary((await client.post('/summary/generate', legacy)).data)
  }
}

/** Without a draft there is nothing to check, which must not pass for a summary. */
function readSummary(value: unknown): SummaryResponse {
  const { draft, evidence, generatedBy } = asRecord(value)
  if (!isRecord(draft)) throw new Error('SUMMARY_EMPTY')
  const { overview, sections, questions, caveats } = asRecord(draft)
  return {
    draft: {
      overview: readItems([overview])[0],
      sections: asList(sections).map((section) => {
        const { kind, items } = asRecord(section)
        return { kind: kind as AiVisitDraftSection['kind'], items: readItems(items) }
      }),
      questions: readItems(questions),
      caveats: asList(caveats).filter((text) => typeof text === 'string'),
    },
    evidence: { facts: readEntries(asList(asRecord(evidence).facts), readFact) },
    generatedBy: String(generatedBy),
  }
}

const readFact = (fact: unknown) =>
  readEntry<EvidenceFact>(fact, { texts: ['id', 'label', 'valueText'] })

const asRecord = (value: unknown) =>
  (isRecord(value) ? value : {}) as Partial<Record<string, unknown>>
const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

function readItems(items: unknown): AiVisitDraftItem[] {
  return asList(items).flatMap((item) => {
    const { text, evidenceIds } = asRecord(item)
    if (typeof text !== 'string') return []
    return { text, evidenceIds: asList(evidenceIds).map(String) }
  })
}

/** What of a checked draft is printed. */
export function legacyTextFromDraft({ overview, sections, questions }: AiVisitDraft) {
  const lines = [...(overview ? [overview] : []), ...sections.flatMap(({ items }) => items)]
  return {
    summary: lines.flatMap(({ text }) => text || []).join('\n'),
    questions: questions.map(({ text }) => text),
  }
}
