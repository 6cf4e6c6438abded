import {
  abortQuietly,
  type SpeechOptions,
  SpeechRecognitionError,
  type SpeechResult,
  SpeechSession,
} from '@/check-in/voice/speech-session'
import { speech } from '@/platform/speech'
import { waitAtMost } from '@/store/time-limit'

interface SpeechCapabilities {
  recognitionAvailable: boolean
  /** The app that listens, where the system tells it. */
  defaultServicePackage?: string
  supportsPersistentRecording: boolean
  reason?: 'recognizer-unavailable' | 'persistent-recording-unavailable'
}

interface SpeechPermission {
  granted: boolean
  /** Whether the system's question was shown for this. */
  prompted: boolean
  canAskAgain?: boolean
}

/** The newest session, also after its end: a stop may come just then. */
let session: SpeechSession | null = null

/** Turns speech into text, one session at a time. */
export const speechRecognition = {
  getCapabilities,
  isAvailable: async () => (await getCapabilities()).recognitionAvailable,
  supportsRecording: async () => (await getCapabilities()).supportsPersistentRecording,
  requestPermissions,
  start,
  /** Gives what was heard. */
  stop: async (): Promise<SpeechResult> => (session ? session.stop() : { transcript: '' }),
  /** Forgets what was heard. */
  async cancel() {
    session?.drop()
    session = null
    await endEarlierListening(() => session === null)
  },
}

function findRecogniser() {
  if (speech) return speech
  const message = 'Speech recognition needs the Orivane development build.'
  throw new SpeechRecognitionError('unavailable', message)
}

async function getCapabilities(): Promise<SpeechCapabilities> {
  try {
    const recogniser = findRecogniser()
    if (recogniser.isAvailable()) {
      const supportsPersistentRecording = recogniser.supportsRecording()
      return {
        recognitionAvailable: true,
        ...findServicePackage(),
        supportsPersistentRecording,
        ...(!supportsPersistentRecording && { reason: 'persistent-recording-unavailable' }),
      }
    }
  } catch {
    // A recogniser that can't tell can't listen either.
  }
  return {
    recognitionAvailable: false,
    supportsPersistentRecording: false,
    reason: 'recognizer-unavailable',
  }
}

function findServicePackage() {
  try {
    const defaultServicePackage = findRecogniser().defaultServicePackage()
    return defaultServicePackage ? { defaultServicePackage } : {}
  } catch {
    return {}
  }
}

async function requestPermissions(): Promise<SpeechPermission> {
  const recogniser = findRecogniser()
  const current = await recogniser.readPermission().catch(() => null)
  if (current?.granted) return { granted: true, prompted: false }
  const { granted, canAskAgain } = await recogniser.askPermission()
  return granted ? { granted, prompted: true } : { granted, prompted: true, canAskAgain }
}

/** Settles once the recogniser listens, or quietly when the session was ended or replaced before that. */
async function start(options: SpeechOptions = {}) {
  const recogniser = findRecogniser()
  session?.drop()
  const own = new SpeechSession(recogniser, options)
  session = own
  await endEarlierListening(() => session === own && !own.isOver)
  const { recognitionAvailable } = await getCapabilities()
  if (own.isOver) return
  if (!recognitionAvailable) {
    own.drop()
    const message = 'Speech recognition is not available on this device.'
    throw new SpeechRecognitionError('unavailable', message)
  }
  try {
    await own.listen()
  } catch (error) {
    if (own.isOver) return
    own.drop()
    if (error instanceof SpeechRecognitionError) throw error
    const { message } = error as Error
    throw new SpeechRecognitionError(
      'start-failed',
      message || 'Speech recognition failed to start.',
    )
  }
}

/** Leaves the recogniser alone once somebody else has begun with it. */
async function endEarlierListening(isWanted: () => boolean) {
  if (!speech) return
  const tooLate = new Error('Speech recognizer state check timed out.')
  const state = await waitAtMost(1500, speech.readState(), tooLate).catch(() => 'unknown')
  if (state !== 'inactive' && isWanted()) abortQuietly(speech)
}
