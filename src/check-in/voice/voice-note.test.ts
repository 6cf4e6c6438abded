import { beforeEach, expect, test, vi } from 'vitest'
import { speechRecognition } from '@/check-in/voice/speech-recognition'
import { VoiceNote } from '@/check-in/voice/voice-note'
import { alerts } from '@/platform/alerts'
import { resetRecogniser, scriptedRecogniser, tell } from '@/platform/speech.node'

const onResult = vi.fn<(text: string) => void>()
let note = new VoiceNote({ onResult })

beforeEach(async () => {
  vi.useFakeTimers()
  resetRecogniser()
  await speechRecognition.cancel()
  onResult.mockClear()
  note = new VoiceNote({ onResult })
  return () => {
    vi.useRealTimers()
    vi.restoreAllMocks()
    const open = alerts.current()
    if (open) alerts.answer(open, -1)
  }
})

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const view = () => note.view.getState()

async function press() {
  note.begin()
  await pass(0)
}

async function pressUntilItListens() {
  await press()
  tell({ type: 'start' })
  await pass(0)
}

/** For once. */
function answerLate(step: 'requestPermissions' | 'start') {
  const answer = { granted: true, prompted: true }
  vi.spyOn(speechRecognition, step).mockImplementationOnce(
    () => new Promise<typeof answer>((resolve) => setTimeout(resolve, 3000, answer)),
  )
}

async function say(transcript: string) {
  tell({ type: 'result', transcript, isFinal: true })
  await pass(0)
}

test('what is said while the button is held is handed out once', async () => {
  await press()
  expect(view()).toEqual({ phase: 'arming', hint: 'today.voiceStarting', seconds: 0 })
  tell({ type: 'start' })
  await pass(1200)
  expect(view()).toEqual({ phase: 'recording', hint: 'today.voiceHintRecording', seconds: 1 })
  void note.release()
  expect(view().phase).toBe('finishing')
  await say(' 手疼 ')
  expect(onResult).toHaveBeenCalledExactlyOnceWith('手疼')
  expect(view()).toMatchObject({ phase: 'idle', hint: 'today.voiceHintIdle' })
})

test('a screen reader begins with one press and ends with another', async () => {
  note.toggle()
  await pass(0)
  tell({ type: 'start' })
  await pass(1200)
  expect(view()).toMatchObject({ phase: 'recording', hint: 'today.voiceHintTapAgain' })
  note.toggle()
  await say('手疼')
  expect(onResult).toHaveBeenCalledExactlyOnceWith('手疼')
  expect(view().phase).toBe('idle')
})

test.each([
  { name: 'a slip of the finger', startsAfterMs: 0, heldMs: 400, hint: 'today.voiceHintIdle' },
  { name: 'a slow start', startsAfterMs: 900, heldMs: 300, hint: 'today.voiceStartSlow' },
  { name: 'no start', startsAfterMs: null, heldMs: 1000, hint: 'today.voiceStartSlow' },
])('$name hands out nothing', async ({ startsAfterMs, heldMs, hint }) => {
  await press()
  if (startsAfterMs !== null) {
    await pass(startsAfterMs)
    tell({ type: 'start' })
    scriptedRecogniser.state = 'recognizing'
  }
  await pass(heldMs)
  await note.release()
  expect(view()).toMatchObject({ phase: 'idle', hint })
  expect(scriptedRecogniser.state).toBe('inactive')
  expect(onResult).not.toHaveBeenCalled()
})

test.each(['requestPermissions', 'start'] as const)(
  'a slip of the finger whose %s takes seconds does not end the next press',
  async (slowStep) => {
    answerLate(slowStep)
    await press()
    void note.release()
    await pass(100)
    await pressUntilItListens()
    scriptedRecogniser.state = 'recognizing'
    await pass(4000)
    expect(scriptedRecogniser.aborts).toBe(0)
    expect(view()).toMatchObject({ phase: 'recording', hint: 'today.voiceHintRecording' })
  },
)

test('after a minute of listening, what was heard is handed out by itself', async () => {
  await pressUntilItListens()
  await pass(59_900)
  expect(scriptedRecogniser.stops).toBe(0)
  await pass(100)
  await say('手疼')
  expect(onResult).toHaveBeenCalledExactlyOnceWith('手疼')
  await note.release()
  expect(onResult).toHaveBeenCalledOnce()
})

test('text of a recogniser that ends by itself comes at once, the later release adds nothing', async () => {
  await pressUntilItListens()
  await say('手疼')
  tell({ type: 'end' })
  expect(onResult).toHaveBeenCalledExactlyOnceWith('手疼')
  await note.release()
  expect(onResult).toHaveBeenCalledOnce()
})

test('silence gives a hint and no alert', async () => {
  await pressUntilItListens()
  tell({ type: 'error', code: 'no-speech', message: '' })
  expect(view()).toMatchObject({ phase: 'idle', hint: 'today.voiceNoSpeech' })
  expect(alerts.current()).toBeNull()
})

test('leaving the app forgets what was said', async () => {
  await pressUntilItListens()
  scriptedRecogniser.state = 'recognizing'
  note.abandon()
  await say('手疼')
  expect(view()).toMatchObject({ phase: 'idle', hint: 'today.voiceHintIdle' })
  expect(scriptedRecogniser.state).toBe('inactive')
  expect(onResult).not.toHaveBeenCalled()
})

test('a sentence that has ended is handed out also when the screen closes at once', async () => {
  await pressUntilItListens()
  await pass(1000)
  void note.release()
  note.abandon()
  await say('手疼')
  expect(onResult).toHaveBeenCalledExactlyOnceWith('手疼')
})

test('whoever lets go to allow the microphone is told to press again', async () => {
  answerLate('requestPermissions')
  await press()
  void note.release()
  await pass(3000)
  expect(view()).toMatchObject({ phase: 'idle', hint: 'today.voicePermissionGranted' })
  expect(scriptedRecogniser.requests).toHaveLength(0)
})

test.each([
  { trouble: { isPermitted: false, answer: false }, title: '需要麦克风权限' },
  { trouble: { isAvailable: false }, title: '当前设备暂不能语音输入' },
])('why nothing listens is explained: $title', async ({ trouble, title }) => {
  Object.assign(scriptedRecogniser, trouble)
  await press()
  expect(alerts.current()).toMatchObject({ title })
  expect(view()).toMatchObject({ phase: 'idle', hint: 'today.voiceHintIdle' })
})
