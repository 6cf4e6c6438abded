import { cleanTranscript, joinTranscripts } from '@/check-in/voice/transcripts'
import type { SpeechEvent, SpeechRecogniser } from '@/platform/speech.types'

/** Codes of the app's own are "unavailable", "start-failed" and "permission-denied"; the others the recogniser's. */
export class SpeechRecognitionError extends Error {
  override name = 'SpeechRecognitionError'
  code: string

  constructor(code: string, message: string) {
    super(message)
    this.code = code
  }
}

export interface SpeechResult {
  /** May be empty. */
  transcript: string
  /** Where the sound lies, when it was to be kept. */
  audioUri?: string
  error?: SpeechRecognitionError
}

type EndReason = 'system-end' | 'user-stop' | 'error'

export interface SpeechOptions {
  lang?: string
  contextualStrings?: readonly string[]
  /** With `persist` the sound is kept, and the recogniser goes on after a pause. */
  recordingOptions?: { persist: boolean }
  onResult?: (result: { transcript: string; isFinal: boolean }) => void
  onError?: (error: SpeechRecognitionError) => void
  /** Once, unless the session was cancelled. */
  onSessionEnded?: (end: SpeechResult & { reason: EndReason }) => void
}

/** A later reason takes the place of one that ranks lower. */
const RANKS: Record<EndReason, number> = { 'system-end': 0, 'user-stop': 1, error: 2 }

const START_LIMIT_MS = 4000
const STOP_LIMIT_MS = 700
/** The file with the sound comes late. */
const AUDIO_LIMIT_MS = 2500
const LAST_RESULT_WAIT_MS = 250
const MOST_PHRASES = 100

export const VOICE_NOTE_CONTEXTUAL_STRINGS = [
  '关节痛',
  '关节疼',
  '关节肿胀',
  '关节肿',
  '雷诺',
  '雷诺现象',
  '紫癜',
  '脱发',
  '掉头发',
  '红疹',
  '起疹子',
  '皮疹',
  '胸闷',
  '脑雾',
]

/** Listens once: from the start, through what is heard, to one end. */
export class SpeechSession {
  isOver = false
  private isStarting = false
  private isListening = false
  private finalText = ''
  private interimText = ''
  private audioUri: string | null = null
  private pendingEnd: { reason: EndReason; error?: SpeechRecognitionError } | null = null
  private stopping: Promise<SpeechResult> | null = null
  private settleStop?: (result: SpeechResult) => void
  private settleStart?: () => void
  private failStart?: (error: Error) => void
  private unsubscribe?: () => void
  private startTimer?: ReturnType<typeof setTimeout>
  private stopTimer?: ReturnType<typeof setTimeout>
  private endTimer?: ReturnType<typeof setTimeout>
  private recogniser: SpeechRecogniser
  private options: SpeechOptions

  constructor(recogniser: SpeechRecogniser, options: SpeechOptions) {
    this.recogniser = recogniser
    this.options = options
  }

  get transcript() {
    return joinTranscripts(this.finalText, this.interimText)
  }

  /** Settles once the recogniser listens, or when the session is over before. */
  listen() {
    const { lang = 'zh-CN', contextualStrings = [], recordingOptions } = this.options
    const phrases = new Set([...contextualStrings, ...VOICE_NOTE_CONTEXTUAL_STRINGS])
    return new Promise<void>((resolve, reject) => {
      this.settleStart = resolve
      this.failStart = reject
      this.unsubscribe = this.recogniser.subscribe((event) => this.hear(event))
      this.startTimer = setTimeout(() => {
        reject(new Error('Android speech recognizer did not report a started session.'))
      }, START_LIMIT_MS)
      this.isStarting = true
      this.recogniser.start({
        lang,
        continuous: this.keepsAudio,
        contextualStrings: [...phrases].slice(0, MOST_PHRASES),
        recordingOptions: recordingOptions ?? { persist: false },
      })
    })
  }

  /** Ends with what was heard. */
  stop(): Promise<SpeechResult> {
    if (this.stopping) return this.stopping
    const result = { transcript: this.transcript }
    if (this.isOver) return Promise.resolve(result)
    if (!this.isListening) {
      this.drop()
      this.options.onSessionEnded?.({ ...result, reason: 'user-stop' })
      return Promise.resolve(result)
    }
    this.stopping = new Promise((resolve) => {
      this.settleStop = resolve
    })
    const limitMs = this.keepsAudio ? AUDIO_LIMIT_MS : STOP_LIMIT_MS
    this.stopTimer = setTimeout(() => this.complete({ reason: 'user-stop' }), limitMs)
    try {
      this.recogniser.stop()
    } catch {
      this.requestEnd('user-stop')
    }
    return this.stopping
  }

  /** Ends without a word to whoever started it. */
  drop() {
    // The recogniser may not yet know itself that it is about to listen.
    if (this.isStarting && !this.isOver) abortQuietly(this.recogniser)
    this.close()
    this.settleStop?.({ transcript: this.transcript })
  }

  private get keepsAudio() {
    return this.options.recordingOptions?.persist ?? false
  }

  private hear(event: SpeechEvent) {
    if (event.type === 'start') {
      this.isStarting = false
      this.isListening = true
      clearTimeout(this.startTimer)
      this.settleStart?.()
    }
    if (event.type === 'error' && this.isStarting && event.code !== 'aborted') {
      // It refuses: it won't start any more.
      return this.failStart?.(speechError(event))
    }
    // All else that it tells before it starts is of an earlier session.
    if (!this.isListening) return
    const isStopping = this.stopping !== null
    if (event.type === 'result') this.takeResult(event.transcript, event.isFinal)
    if (event.type === 'nomatch' && isStopping) this.requestEnd('user-stop')
    if (event.type === 'end') {
      const waitMs = isStopping && !this.interimText ? LAST_RESULT_WAIT_MS : 0
      this.requestEnd(isStopping ? 'user-stop' : 'system-end', undefined, waitMs)
    }
    if (event.type === 'audioend') {
      this.audioUri = event.uri
      if (this.pendingEnd) this.complete(this.pendingEnd)
    }
    if (event.type === 'error') {
      const error = speechError(event)
      this.options.onError?.(error)
      if (isStopping) this.requestEnd('user-stop')
      else this.requestEnd('error', error)
    }
  }

  private takeResult(heard: string, isFinal: boolean) {
    const transcript = cleanTranscript(heard)
    if (!transcript) return
    if (isFinal) this.finalText = joinTranscripts(this.finalText, transcript)
    this.interimText = isFinal ? '' : transcript
    this.options.onResult?.({ transcript, isFinal })
    if (isFinal && this.stopping) this.requestEnd('user-stop')
  }

  private requestEnd(reason: EndReason, error?: SpeechRecognitionError, waitMs = 0) {
    if (this.isOver) return
    if (!this.pendingEnd || RANKS[reason] > RANKS[this.pendingEnd.reason]) {
      this.pendingEnd = { reason, error }
    }
    const end = this.pendingEnd
    const limitMs = this.keepsAudio && !this.audioUri ? AUDIO_LIMIT_MS : waitMs
    clearTimeout(this.endTimer)
    if (limitMs) this.endTimer = setTimeout(() => this.complete(end), limitMs)
    else this.complete(end)
  }

  private complete({ reason, error }: NonNullable<typeof this.pendingEnd>) {
    const result: SpeechResult = {
      transcript: this.transcript,
      ...(this.audioUri && { audioUri: this.audioUri }),
      ...(error && { error }),
    }
    this.close()
    this.settleStop?.(result)
    this.options.onSessionEnded?.({ ...result, reason })
  }

  private close() {
    this.isOver = true
    for (const timer of [this.startTimer, this.stopTimer, this.endTimer]) clearTimeout(timer)
    this.unsubscribe?.()
    this.settleStart?.()
  }
}

const speechError = ({ code, message }: { code: string; message: string }) =>
  new SpeechRecognitionError(code, message || code)

export function abortQuietly(recogniser: SpeechRecogniser) {
  try {
    recogniser.abort()
  } catch {
    // It had nothing to end.
  }
}
