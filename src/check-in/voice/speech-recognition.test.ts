import { beforeEach, expect, test, vi } from 'vitest'
import { speechRecognition } from '@/check-in/voice/speech-recognition'
import type { SpeechOptions } from '@/check-in/voice/speech-session'
import { resetRecogniser, scriptedRecogniser, tell } from '@/platform/speech.node'
import type { SpeechEvent } from '@/platform/speech.types'

const ended = vi.fn<NonNullable<SpeechOptions['onSessionEnded']>>()
const failed = vi.fn<NonNullable<SpeechOptions['onError']>>()

beforeEach(async () => {
  vi.useFakeTimers()
  resetRecogniser()
  await speechRecognition.cancel()
  vi.clearAllMocks()
  return () => vi.useRealTimers()
})

const hear = (transcript: string, isFinal = false) => tell({ type: 'result', transcript, isFinal })

/** Lets what waits for the recogniser's answers go on. */
const settle = () => vi.advanceTimersByTimeAsync(0)

async function listen(options: SpeechOptions = {}) {
  const started = speechRecognition.start({ onSessionEnded: ended, onError: failed, ...options })
  await settle()
  tell({ type: 'start' })
  await started
}

test('what was heard is the last result, with what was final before it', async () => {
  await listen()
  hear('今天')
  hear('今天手')
  hear('今天手疼', true)
  hear('好多了')
  const stopped = speechRecognition.stop()
  const again = speechRecognition.stop()
  tell({ type: 'end' })
  expect(await stopped).toEqual({ transcript: '今天手疼 好多了' })
  expect(await again).toBe(await stopped)
  expect(ended).toHaveBeenCalledExactlyOnceWith({ ...(await stopped), reason: 'user-stop' })
  expect(scriptedRecogniser.stops).toBe(1)
})

test('after the end of the sound, the last result is awaited for a moment', async () => {
  await listen()
  const stopped = speechRecognition.stop()
  tell({ type: 'end' })
  hear('手疼', true)
  expect(await stopped).toEqual({ transcript: '手疼' })
})

test('a recogniser that never ends is left after 700 ms', async () => {
  await listen()
  const stopped = speechRecognition.stop()
  await vi.advanceTimersByTimeAsync(699)
  expect(ended).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(await stopped).toEqual({ transcript: '' })
})

test('a session that ends by itself tells why, and a stop just then still gets its text', async () => {
  await listen()
  hear('手疼', true)
  tell({ type: 'end' })
  expect(ended).toHaveBeenLastCalledWith({ transcript: '手疼', reason: 'system-end' })
  expect(await speechRecognition.stop()).toEqual({ transcript: '手疼' })

  await listen()
  tell({ type: 'error', code: 'no-speech', message: '' })
  const error = expect.objectContaining({ code: 'no-speech', message: 'no-speech' })
  expect(ended).toHaveBeenLastCalledWith({ transcript: '', error, reason: 'error' })
})

test('an error after the stop is told, but ends nothing badly', async () => {
  await listen()
  const stopped = speechRecognition.stop()
  tell({ type: 'error', code: 'no-speech', message: 'Nothing' })
  expect(await stopped).toEqual({ transcript: '' })
  expect(failed).toHaveBeenCalledOnce()
})

test('until the recogniser starts, what it tells is of an earlier session', async () => {
  const started = speechRecognition.start({ onSessionEnded: ended, onError: failed })
  await settle()
  const late: SpeechEvent[] = [{ type: 'error', code: 'aborted', message: '' }, { type: 'end' }]
  late.forEach(tell)
  hear('old', true)
  tell({ type: 'start' })
  await started
  const stopped = speechRecognition.stop()
  tell({ type: 'end' })
  await vi.advanceTimersByTimeAsync(250)
  expect(await stopped).toEqual({ transcript: '' })
  expect(failed).not.toHaveBeenCalled()
})

test('a recogniser that refuses at once fails the start with its own reason', async () => {
  const started = speechRecognition
    .start({ onSessionEnded: ended })
    .catch((error: unknown) => error)
  await settle()
  tell({ type: 'error', code: 'service-not-allowed', message: '' })
  tell({ type: 'end' })
  expect(await started).toMatchObject({ code: 'service-not-allowed' })
  expect(ended).not.toHaveBeenCalled()
})

test('a stop or cancel before the start leaves no microphone open', async () => {
  const first = speechRecognition.start({ onSessionEnded: ended })
  expect(await speechRecognition.stop()).toEqual({ transcript: '' })
  expect(ended).toHaveBeenCalledExactlyOnceWith({ transcript: '', reason: 'user-stop' })
  await first
  expect(scriptedRecogniser.requests).toHaveLength(0)

  const second = speechRecognition.start({ onSessionEnded: ended })
  await settle()
  // The phone answers so until its own thread has begun.
  scriptedRecogniser.state = 'inactive'
  await speechRecognition.cancel()
  await second
  expect(scriptedRecogniser).toMatchObject({ aborts: 1, state: 'inactive' })
  expect(ended).toHaveBeenCalledOnce()
})

test('a cancel gives a waiting stop what was heard, and ends the recogniser', async () => {
  await listen()
  hear('手疼')
  const stopped = speechRecognition.stop()
  scriptedRecogniser.state = 'stopping'
  await speechRecognition.cancel()
  expect(await stopped).toEqual({ transcript: '手疼' })
  expect(ended).not.toHaveBeenCalled()
  expect(scriptedRecogniser.aborts).toBe(1)
})

test('a late cancel leaves the session alone that began after it', async () => {
  await listen()
  scriptedRecogniser.state = 'recognizing'
  const cancelled = speechRecognition.cancel()
  await listen()
  await cancelled
  hear('手疼', true)
  tell({ type: 'end' })
  expect(ended).toHaveBeenCalledExactlyOnceWith({ transcript: '手疼', reason: 'system-end' })
  expect(scriptedRecogniser.aborts).toBe(1)
})

test('a recogniser that is missing or silent fails the start', async () => {
  const silent = speechRecognition.start().catch((error: unknown) => error)
  await vi.advanceTimersByTimeAsync(4000)
  expect(await silent).toMatchObject({ code: 'start-failed' })
  scriptedRecogniser.isAvailable = false
  await expect(speechRecognition.start()).rejects.toMatchObject({ code: 'unavailable' })
  expect(await speechRecognition.getCapabilities()).toEqual({
    recognitionAvailable: false,
    supportsPersistentRecording: false,
    reason: 'recognizer-unavailable',
  })
})

test('the sound is kept only when asked for, and its file awaited', async () => {
  await listen({ recordingOptions: { persist: true } })
  hear('手疼', true)
  tell({ type: 'end' })
  expect(ended).not.toHaveBeenCalled()
  tell({ type: 'audioend', uri: 'file:///a.wav' })
  const result = { transcript: '手疼', audioUri: 'file:///a.wav' }
  expect(ended).toHaveBeenCalledExactlyOnceWith({ ...result, reason: 'system-end' })
  await listen()
  const kept = scriptedRecogniser.requests.map(({ continuous, recordingOptions }) => [
    continuous,
    recordingOptions.persist,
  ])
  expect(kept).toEqual([
    [true, true],
    [false, false],
  ])
})

test('phrases of the caller come first, each once, and at most a hundred', async () => {
  const own = ['皮疹', ...Array.from({ length: 95 }, (_, position) => `词${position}`)]
  await listen({ contextualStrings: own })
  expect(scriptedRecogniser.requests[0]!.contextualStrings).toEqual([
    ...own,
    '关节痛',
    '关节疼',
    '关节肿胀',
    '关节肿',
  ])
})

test('the system asks for the microphone until it is allowed', async () => {
  Object.assign(scriptedRecogniser, { isPermitted: false, answer: false })
  const ask = speechRecognition.requestPermissions
  expect(await ask()).toEqual({ granted: false, prompted: true, canAskAgain: false })
  scriptedRecogniser.answer = true
  expect(await ask()).toEqual({ granted: true, prompted: true })
  expect(await ask()).toEqual({ granted: true, prompted: false })
})
