import { Hono } from 'hono'
import type { AccountStore } from './account-store.ts'
import {
  flag,
  listOf,
  readBody,
  ServiceError,
  type ServiceContext,
  type ServiceEnv,
  type ServiceTools,
  text,
} from './endpoints.ts'

/** Rows of a half year. */
const maxBytes = 1024 * 1024

interface Observation {
  indicatorNameZh: string
  observedAt: string
  normalizedValue: number | null
  normalizedUnit: string | null
  normalizedRefLow: number | null
  normalizedRefHigh: number | null
}

interface CheckIn {
  date: string
  note: string | null
  symptoms: Record<string, unknown>
}

const shape = {
  timeRangeLabel: text,
  checkIns: listOf<CheckIn>(),
  observations: listOf<Observation>(),
  medications: listOf<{ name: string }>(),
  requestedFocus: listOf<string>(),
  includeQuestions: flag,
}

/** Drafts a summary from what was sent, by a few rules in place of a model. */
export function summaryEndpoints({ signedIn }: ServiceTools, accounts: AccountStore) {
  const draft = async (c: ServiceContext) => {
    const request = await readBody(c, shape, maxBytes)
    if (!accounts.hasConsent(signedIn(c).id, 'summary')) {
      const message = 'The person has not agreed to have summaries written.'
      throw new ServiceError(428, 'AI_SUMMARY_CONSENT_REQUIRED', message)
    }
    const { timeRangeLabel, checkIns, observations, medications, requestedFocus } = request

    const facts: { id: string; label: string; valueText: string }[] = []
    /** A line with the one fact that it rests on. */
    function line(words: string, label: string, valueText: string) {
      const id = `E${facts.length + 1}`
      facts.push({ id, label, valueText })
      return { text: words, evidenceIds: [id] }
    }

    const overview = line(
      `${timeRangeLabel}共有 ${checkIns.length} 天打卡和 ${observations.length} 条检验结果。`,
      '记录范围',
      timeRangeLabel,
    )
    const labs = newestOfEach(observations)
      .filter(isBesideRange)
      .slice(0, 5)
      .map(({ indicatorNameZh: name, observedAt, normalizedValue, normalizedUnit }) => {
        const value = [normalizedValue, normalizedUnit].filter((part) => part !== null).join(' ')
        return line(
          `${name}最近一次为 ${value}，不在参考范围内。`,
          `${name}（${observedAt.slice(0, 10)}）`,
          value,
        )
      })
    const notes = checkIns
      .filter(({ note }) => note)
      .slice(-3)
      .map(({ date, note }) => line(`${date} 写下：${note}`, `${date} 的备注`, note!))
    const taken = medications.map(({ name }) => name).join('、')
    const sections = [
      { kind: 'labs', items: labs },
      { kind: 'symptoms', items: notes },
      {
        kind: 'medications',
        items: taken ? [line(`目前记录的药物：${taken}。`, '用药信息', taken)] : [],
      },
    ].filter(({ items }) => items.length > 0)
    const questions = request.includeQuestions
      ? requestedFocus.map((focus) =>
          line(`关于“${focus}”，接下来需要注意什么？`, '这次想谈的', focus),
        )
      : []
    return c.json({
      draft: { overview, sections, questions, caveats: ['摘要只整理已有记录，不代表诊断。'] },
      evidence: { facts },
      generatedBy: 'rules',
    })
  }
  return new Hono<ServiceEnv>().post('/summary/generate-v2', draft).post('/summary/generate', draft)
}

/** They come newest first. */
function newestOfEach(observations: readonly Observation[]): Observation[] {
  const newest = new Map<string, Observation>()
  for (const observation of observations)
    if (!newest.has(observation.indicatorNameZh))
      newest.set(observation.indicatorNameZh, observation)
  return [...newest.values()]
}

function isBesideRange({
  normalizedValue: value,
  normalizedRefLow: low,
  normalizedRefHigh: high,
}: Observation) {
  return value !== null && ((low !== null && value < low) || (high !== null && value > high))
}
