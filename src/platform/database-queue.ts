interface Turn {
  start: () => void
  refuse: (error: Error) => void
  next: Turn | null
}

/** First come, first served. */
export class Queue {
  private taken = false
  private first: Turn | null = null
  private last: Turn | null = null
  /** The last of those who were waiting already when the turn under way began. */
  private lastEarlier: Turn | null = null

  /** Gives nothing when the turn begins at once, else the promise of it. */
  take(): Promise<void> | undefined {
    if (this.taken) return new Promise((start, refuse) => this.add({ start, refuse, next: null }))
    this.taken = true
    return undefined
  }

  pass() {
    const turn = this.first
    if (!turn) {
      this.taken = false
      return
    }
    this.first = turn.next
    if (!this.first) this.last = null
    this.lastEarlier = this.last
    turn.start()
  }

  async run<Result>(work: () => Promise<Result>): Promise<Result> {
    await this.take()
    try {
      return await work()
    } finally {
      this.pass()
    }
  }

  /** Sends away those who came while the turn under way lasted. */
  refuseLatecomers(code: string) {
    const stay = this.lastEarlier
    let turn = stay ? stay.next : this.first
    if (stay) stay.next = null
    else this.first = null
    this.last = stay
    for (; turn; turn = turn.next) turn.refuse(new Error(code))
  }

  private add(turn: Turn) {
    if (this.last) this.last.next = turn
    else this.first = turn
    this.last = turn
  }
}
