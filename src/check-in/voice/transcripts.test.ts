import { expect, test } from 'vitest'
import {
  appendVoiceTranscript,
  appendVoiceTranscriptParagraphs,
  joinTranscripts,
  splitVoiceTranscriptParagraphs,
} from '@/check-in/voice/transcripts'

test.each([
  ['', '手  疼', '手 疼'],
  ['手疼', '', '手疼'],
  ['手疼', '手疼', '手疼'],
  ['今天手疼', '手疼', '今天手疼'],
  ['今天', '今天手疼', '今天手疼'],
  ['今天手疼', '好多了', '今天手疼 好多了'],
])('%j, then %j: %j was said', (earlier, later, joined) => {
  expect(joinTranscripts(earlier, later)).toBe(joined)
})

test.each([
  ['手疼。', ' 好多了 ', '手疼。 好多了'],
  ['  手疼\n\n', '好多了', '  手疼 好多了'],
  [' \n', '好多了', '好多了'],
  ['手疼 ', ' ', '手疼 '],
])('the note %j goes on with %j', (note, transcript, result) => {
  expect(appendVoiceTranscript(note, transcript)).toBe(result)
})

test('what was said becomes a paragraph for each sentence', () => {
  const said = '今天手疼。好多了！体温 37.5\r\n\r\n想睡？'
  const paragraphs = ['今天手疼。', '好多了！', '体温 37.5', '想睡？']
  expect(splitVoiceTranscriptParagraphs(said)).toEqual(paragraphs)
  expect(appendVoiceTranscriptParagraphs('早上。\n\n', said)).toBe(
    ['早上。', ...paragraphs].join('\n'),
  )
  expect(appendVoiceTranscriptParagraphs('早上。\n\n', ' \n')).toBe('早上。\n\n')
})
