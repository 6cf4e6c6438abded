import type { SqlBinds, SqlValue } from '@/platform/database.types'

export interface StatementFacts {
  /** How many values the statement takes. */
  binds: number
  writesRows: boolean
  returnsRows: boolean
}

const QUOTED_OR_COMMENT = /'[^']*'|"[^"]*"|`[^`]*`|\[[^\]]*\]|--[^\n]*|\/\*[\s\S]*?\*\//g
const WRITES = /\b(insert|replace|update|delete)\b/i
const BEGINS_WITH_WRITE = /^\s*(insert|replace|update|delete)\b/i
const WRITES_AFTER_WITH = /^\s*with\b[\s\S]*\b(into|update|delete\s+from)\b/i
// Not "end": that is also how a trigger's text closes, and without a "begin" it does nothing.
const TRANSACTION_BY_HAND = /(^|;)\s*(begin|commit|rollback|savepoint|release)\b/i

const known = new Map<string, StatementFacts>()

/** Says what the statement does, and fails when it can't be run with these values. */
export function checkStatement(statement: string, binds: SqlBinds): StatementFacts {
  const facts = readStatement(statement)
  if (binds.length !== facts.binds) {
    refuseBind(`${binds.length} values for ${facts.binds} places`, statement)
  }
  checkValues(statement, binds)
  return facts
}

/** For values that reach the statement inside a text, such as a list in JSON. */
export function checkValues(statement: string, values: SqlBinds) {
  for (let index = 0; index < values.length; index++) {
    const problem = findProblem(values[index])
    if (problem) refuseBind(`value ${index + 1} is ${problem}`, statement)
  }
}

export function readStatement(statement: string): StatementFacts {
  let facts = known.get(statement)
  if (!facts) {
    const text = readScript(statement).text
    const writesRows = BEGINS_WITH_WRITE.test(text) || WRITES_AFTER_WITH.test(text)
    facts = {
      binds: countBinds(text),
      writesRows,
      returnsRows: !writesRows || /\breturning\b/i.test(text),
    }
    if (known.size >= 1000) known.clear()
    known.set(statement, facts)
  }
  return facts
}

/** Fails when the script would begin or end a transaction behind the back of those who wait for it. */
export function readScript(script: string): { text: string; mayWriteRows: boolean } {
  const text = script.replace(QUOTED_OR_COMMENT, (part) => (/^[-/]/.test(part) ? ' ' : "''"))
  if (TRANSACTION_BY_HAND.test(text)) throw new Error('DATABASE_TRANSACTION_BY_HAND')
  return { text, mayWriteRows: WRITES.test(text) }
}

function countBinds(text: string): number {
  let count = 0
  for (const [, number] of text.matchAll(/\?(\d*)/g)) {
    count = number ? Math.max(count, Number(number)) : count + 1
  }
  return count
}

function findProblem(value: SqlValue | undefined): string | null {
  if (value === null) return null
  if (typeof value === 'string') {
    // The browser's SQLite ends a text there and would silently lose the rest.
    return value.includes('\0') ? 'a text with a zero character' : null
  }
  if (typeof value !== 'number') return `a value of the type ${typeof value}`
  if (!Number.isFinite(value)) return String(value)
  // Each of the three bindings makes something else of it.
  return Number.isInteger(value) && !Number.isSafeInteger(value) ? 'a too large number' : null
}

function refuseBind(problem: string, statement: string): never {
  throw new Error('DATABASE_BIND_REFUSED', { cause: `${problem}: ${statement}` })
}
