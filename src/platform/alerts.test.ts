import { expect, test } from 'vitest'
import { alerts, answerAlert } from '@/platform/alerts.node'

test('alerts take turns, and a late second tap leaves the next one alone', async () => {
  const events: string[] = []
  const press = () => events.push('pressed')
  const first = alerts.show('First', 'Sure?', [{ text: 'No' }, { text: 'Yes', onPress: press }])
  const second = alerts.show('Second')
  const shown = alerts.current()!
  expect(shown).toMatchObject({ title: 'First', message: 'Sure?' })

  alerts.answer(shown, 1)
  alerts.answer(shown, 1)
  expect(events).toEqual(['pressed'])
  expect(await first).toBe(1)

  expect((await answerAlert(-1)).title).toBe('Second')
  expect(await second).toBe(-1)
  expect(alerts.current()).toBeNull()
})

test('an alert that a button opens waits behind those already there', async () => {
  const titles: string[] = []
  void alerts.show('Ask', '', [{ text: 'More', onPress: () => void alerts.show('Opened') }])
  void alerts.show('Waiting')
  for (const button of ['More', 0, 0]) titles.push((await answerAlert(button)).title)
  expect(titles).toEqual(['Ask', 'Waiting', 'Opened'])
})
