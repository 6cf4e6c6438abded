import { requireOptionalNativeModule } from 'expo'
import type { ExpoSpeechRecognitionModule } from 'expo-speech-recognition'
import type { SpeechEvent, SpeechRecogniser } from '@/platform/speech.types'

// Asked for by the library itself, it would end the app where it is missing.
const recogniser =
  requireOptionalNativeModule<typeof ExpoSpeechRecognitionModule>('ExpoSpeechRecognition')

/** Null in a host without the app's own modules. */
export const speech: SpeechRecogniser | null = recogniser && {
  isAvailable: () => recogniser.isRecognitionAvailable(),
  defaultServicePackage: () => recogniser.getDefaultRecognitionService().packageName || null,
  supportsRecording: () => recogniser.supportsRecording(),
  readPermission: () => recogniser.getMicrophonePermissionsAsync(),
  askPermission: () => recogniser.requestMicrophonePermissionsAsync(),
  start: ({ contextualStrings, ...request }) =>
    recogniser.start({
      ...request,
      contextualStrings: [...contextualStrings],
      interimResults: true,
      maxAlternatives: 1,
      requiresOnDeviceRecognition: false,
    }),
  stop: () => recogniser.stop(),
  abort: () => recogniser.abort(),
  readState: () => recogniser.getStateAsync(),
  subscribe(tell: (event: SpeechEvent) => void) {
    const subscriptions = [
      recogniser.addListener('start', () => tell({ type: 'start' })),
      recogniser.addListener('end', () => tell({ type: 'end' })),
      recogniser.addListener('nomatch', () => tell({ type: 'nomatch' })),
      recogniser.addListener('result', ({ results, isFinal }) =>
        tell({ type: 'result', transcript: results[0]?.transcript ?? '', isFinal }),
      ),
      recogniser.addListener('audioend', ({ uri }) => tell({ type: 'audioend', uri })),
      recogniser.addListener('error', ({ error, message }) =>
        tell({ type: 'error', code: error, message }),
      ),
    ]
    return () => {
      for (const subscription of subscriptions) subscription.remove()
    }
  },
}
