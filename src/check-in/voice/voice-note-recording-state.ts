import { clock } from '@/platform/clock'

/** One press of the button, from the finger's touch to its text. */
interface VoiceNoteSession {
  readonly generation: number
  /** "arming" until the recogniser listens, "finishing" while its last words are awaited. */
  readonly phase: 'arming' | 'recording' | 'finishing'
  readonly gestureStartedAt: number
  readonly captureStartedAt?: number
}

/**
 * Tells which press is under way. Whatever comes late asks whether its own still is, so that no press gets the
 * text or the failure of an earlier one.
 */
export class VoiceNoteRecordingState {
  private generation = 0
  private currentSession: VoiceNoteSession | null = null

  get phase() {
    return this.currentSession?.phase ?? 'idle'
  }

  get current() {
    return this.currentSession
  }

  beginPress(gestureStartedAt = clock.now()): VoiceNoteSession {
    this.generation += 1
    this.currentSession = { generation: this.generation, phase: 'arming', gestureStartedAt }
    return this.currentSession
  }

  isCurrent(generation: number) {
    return this.currentSession?.generation === generation
  }

  markRecording(generation: number, captureStartedAt = clock.now()) {
    const session = this.currentSession
    if (session?.generation !== generation || session.phase !== 'arming') return null
    this.currentSession = { ...session, phase: 'recording', captureStartedAt }
    return this.currentSession
  }

  beginFinishing(generation: number, at = clock.now()) {
    const session = this.currentSession
    if (session?.generation !== generation) return null
    this.currentSession = { ...session, phase: 'finishing' }
    return {
      ...this.currentSession,
      gestureDurationMs: Math.max(0, at - session.gestureStartedAt),
      capturedDurationMs: Math.max(0, at - (session.captureStartedAt ?? at)),
    }
  }

  complete(generation: number) {
    if (!this.isCurrent(generation)) return false
    this.currentSession = null
    return true
  }

  /** Gives the press that was dropped. */
  invalidate() {
    const dropped = this.currentSession
    this.generation += 1
    this.currentSession = null
    return dropped
  }
}
