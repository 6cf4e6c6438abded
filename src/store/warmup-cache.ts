import { legacyRecoveryRevision } from '@/store/legacy-recovery-status'

/** Keeps what a tab shows ready for the person's first look at it. */
export interface WarmupCache<Input, Value> {
  get(input: Input, options?: { force?: boolean }): Promise<Value>
  /** What can be shown at once, without waiting. */
  peek(): Value | null
  update(change: (value: Value) => Value): Value | null
  clear(): void
}

interface Entry<Value> {
  scopeKey: string | null
  recoveryRevision: number
  load: Promise<Value>
  loadFailed: boolean
  /** While a reload runs, the value from before it. */
  value: Value | null
  previous: Entry<Value> | null
}

const MOST_LOADS = 3

export function createWarmupCache<Input, Value extends object>(owner: {
  /** Names whose data it is, for example the account and the day. */
  getScopeKey: () => string | null
  load: (input: Input) => Promise<Value>
}): WarmupCache<Input, Value> {
  let entry: Entry<Value> | null = null

  function currentEntry() {
    const stands =
      entry?.scopeKey === owner.getScopeKey() && entry.recoveryRevision === legacyRecoveryRevision()
    return stands ? entry : null
  }

  async function loadUndisturbed(scopeKey: string | null, input: Input) {
    for (let loads = 1; loads <= MOST_LOADS; loads++) {
      const recoveryRevision = legacyRecoveryRevision()
      const value = await owner.load(input)
      if (owner.getScopeKey() !== scopeKey) break
      if (legacyRecoveryRevision() === recoveryRevision) return { value, recoveryRevision }
    }
    throw new Error('LOCAL_READ_SCOPE_CHANGED')
  }

  function startLoad(input: Input) {
    const scopeKey = owner.getScopeKey()
    const previous = entry?.scopeKey === scopeKey ? entry : null
    const started: Entry<Value> = {
      scopeKey,
      recoveryRevision: legacyRecoveryRevision(),
      load: loadUndisturbed(scopeKey, input).then(
        ({ value, recoveryRevision }) => {
          Object.assign(started, { value, recoveryRevision, previous: null })
          return value
        },
        (error) => {
          started.loadFailed = true
          if (entry === started) entry = lastWithValue(started.previous)
          throw error
        },
      ),
      loadFailed: false,
      value: previous?.value ?? null,
      previous,
    }
    entry = started
    return started.load
  }

  return {
    async get(input, { force = false } = {}) {
      const standing = force ? null : currentEntry()
      return standing ? standing.load : startLoad(input)
    },
    peek: () => currentEntry()?.value ?? null,
    update(change) {
      const standing = currentEntry()
      if (!standing?.value) return null
      const value = change(standing.value)
      // An entry of its own: a load still running read the data before this change.
      entry = {
        ...standing,
        value,
        load: Promise.resolve(value),
        loadFailed: false,
        previous: null,
      }
      return value
    },
    clear() {
      entry = null
    },
  }
}

function lastWithValue<Value>(entry: Entry<Value> | null) {
  while (entry?.loadFailed) entry = entry.previous
  return entry?.value ? entry : null
}
