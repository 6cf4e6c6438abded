export interface MicrophonePermission {
  granted: boolean
  /** False when only the system's settings can still change the answer. */
  canAskAgain: boolean
}

export interface SpeechRequest {
  lang: string
  /** Goes on after a pause. */
  continuous: boolean
  /** To be preferred where something sounds like them. Browsers take none. */
  contextualStrings: readonly string[]
  recordingOptions: { persist: boolean }
}

export type SpeechEvent =
  | { type: 'start' | 'end' | 'nomatch' }
  | { type: 'result'; transcript: string; isFinal: boolean }
  /** The file with what was said, where it was to be kept. */
  | { type: 'audioend'; uri: string | null }
  /** Codes are those of the browsers' recogniser, and "speech-timeout". */
  | { type: 'error'; code: string; message: string }

/**
 * The phone's or the browser's own service, which may send the sound to its maker. It listens to one request at
 * a time. After `abort` it says nothing more, save "end" and an "error".
 */
export interface SpeechRecogniser {
  isAvailable(): boolean
  /** The app that listens, or null where the system doesn't tell. */
  defaultServicePackage(): string | null
  supportsRecording(): boolean
  readPermission(): Promise<MicrophonePermission>
  askPermission(): Promise<MicrophonePermission>
  start(request: SpeechRequest): void
  /** Ends with the last result. */
  stop(): void
  abort(): void
  /** "inactive" while it listens to nothing. */
  readState(): Promise<string>
  subscribe(listener: (event: SpeechEvent) => void): () => void
}
