import { expect, test } from 'vitest'
import { emptyPayload, operationPayload, parsePayload } from '@/user-metrics/operation-payload'

test.each(['null', '{', '"text"', ''])('%j in the journal reads as nothing', (stored) => {
  expect(parsePayload(stored)).toEqual(emptyPayload)
})

test('a stored payload is read whole, and what should be a list is one', () => {
  const payload = operationPayload({ movedMetricIds: ['a'], preserveSeparateProject: true })
  const stored = { ...payload, mergesSettled: true, mergePairs: 'damaged', membershipIds: null }
  expect(parsePayload(JSON.stringify(stored))).toEqual({ ...payload, mergesSettled: true })
  expect(parsePayload('{"targetConceptId":"b"}')).toEqual({ ...emptyPayload, targetConceptId: 'b' })
})
