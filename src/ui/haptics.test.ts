import { afterEach, beforeEach, expect, test, vi } from 'vitest'

// The service starts when it is loaded, so every test loads it anew, with a phone of its own.
async function start(stored?: string, motionReduced = false) {
  const { keyValue } = await import('@/platform/key-value')
  if (stored !== undefined) await keyValue.set('haptics_enabled_v1', stored)
  const motion = await import('@/platform/reduce-motion.node')
  motion.setReduceMotion(motionReduced)
  const time = await import('@/platform/clock.node')
  time.stopClock('2026-03-01T08:00:00Z')
  const { playedHaptics } = await import('@/platform/haptics.node')
  const haptics = await import('@/ui/haptics')
  return { ...haptics, ...motion, ...time, keyValue, playedHaptics }
}

const settle = () => new Promise((resolve) => setTimeout(resolve))

beforeEach(() => void vi.resetModules())
afterEach(() => void vi.restoreAllMocks())

test.each([
  { stored: undefined, motionReduced: false, plays: true },
  { stored: 'true', motionReduced: false, plays: true },
  { stored: 'FALSE', motionReduced: false, plays: true },
  { stored: '0', motionReduced: false, plays: true },
  { stored: 'false', motionReduced: false, plays: false },
  { stored: 'true', motionReduced: true, plays: false },
])('$stored, reduced motion $motionReduced: plays $plays', async (phone) => {
  const { H, playedHaptics } = await start(phone.stored, phone.motionReduced)
  H.commit()
  await settle()
  expect(playedHaptics).toEqual(phone.plays ? ['medium'] : [])
})

test('each intent has its own feel', async () => {
  const { H, passTime, playedHaptics } = await start()
  const intents = [
    H.selection,
    H.tap,
    () => H.toggle(true),
    () => H.toggle(false),
    () => H.toggle(true, false),
    H.commit,
    H.success,
    H.warning,
    H.error,
    H.longPress,
  ]
  for (const intent of intents) {
    passTime(100)
    intent()
    await settle()
  }
  expect(playedHaptics.join(' ')).toBe(
    'light light heavy medium medium medium success warning error heavy',
  )
})

test('one haptic in 100 ms, also when the person sets the clock back', async () => {
  const { H, passTime, stopClock, playedHaptics } = await start()
  H.tap()
  H.success()
  await settle()
  passTime(99)
  H.warning()
  await settle()
  expect(playedHaptics).toEqual(['light'])
  passTime(1)
  stopClock('2020-01-01T00:00:00Z')
  H.error()
  await settle()
  expect(playedHaptics).toEqual(['light', 'error'])
})

test('an intent waits until the setting is known', async () => {
  const { keyValue } = await import('@/platform/key-value')
  const stored = Promise.withResolvers<string | null>()
  vi.spyOn(keyValue, 'get').mockReturnValue(stored.promise)
  const { H, playedHaptics } = await start()
  H.tap()
  await settle()
  expect(playedHaptics).toEqual([])
  stored.resolve(null)
  await settle()
  expect(playedHaptics).toEqual(['light'])
})

test('follows the system when reduced motion is switched', async () => {
  const { H, setReduceMotion, passTime, playedHaptics } = await start(undefined, true)
  setReduceMotion(false)
  H.tap()
  await settle()
  setReduceMotion(true)
  passTime(500)
  H.tap()
  await settle()
  expect(playedHaptics).toEqual(['light'])
})

test('a phone that fails to answer or to vibrate disturbs nobody', async () => {
  const { keyValue } = await import('@/platform/key-value')
  const { reduceMotion } = await import('@/platform/reduce-motion')
  const { hapticsDevice } = await import('@/platform/haptics')
  vi.spyOn(keyValue, 'get').mockRejectedValue(new Error('unreadable'))
  vi.spyOn(reduceMotion, 'read').mockRejectedValue(new Error('unknown'))
  const device = vi.spyOn(hapticsDevice, 'play').mockRejectedValue(new Error('no motor'))
  const { H } = await start()
  H.tap()
  await settle()
  expect(device).toHaveBeenCalledOnce()
})

test('the switch is felt in both directions, stored and told', async () => {
  const { setHapticsEnabled, subscribeHapticsEnabled, ...phone } = await start()
  await phone.initializeHaptics()
  const heard: boolean[] = []
  subscribeHapticsEnabled((enabled) => heard.push(enabled))
  await setHapticsEnabled(false)
  expect(await phone.keyValue.get('haptics_enabled_v1')).toBe('false')
  phone.passTime(100)
  phone.H.tap()
  await settle()
  await setHapticsEnabled(true)
  expect(phone.playedHaptics).toEqual(['medium', 'medium'])
  expect(heard).toEqual([false, true])
})
