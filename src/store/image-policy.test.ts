import { expect, test } from 'vitest'
import { isRecognizedMedicalImage, withoutExcludedImage } from '@/store/image-policy'

const material = { kind: 'lab_report', source_id: '1', state: 'saved', original_json: '{"a":1}' }

test.each<[table: string, row: Record<string, unknown>, isRecognized: boolean]>([
  ['lab_reports', { server_id: '1', status: 'verified' }, true],
  ['lab_reports', { server_id: null, status: 'verified' }, false],
  ['lab_reports', { server_id: '1', status: 'pending_sync' }, false],
  ['lab_reports', { server_id: '1', status: 'failed', review_snapshot_json: '{"a":1}' }, true],
  ['lab_reports', { server_id: '1', status: 'failed', review_snapshot_json: '{"a"' }, false],
  ['local_materials', material, true],
  ['local_materials', { ...material, state: 'deleted' }, false],
  ['local_materials', { ...material, original_json: '{}' }, false],
  ['local_materials', { ...material, original_json: '[1]' }, false],
  ['medical_documents', { id: '1' }, true],
  ['medical_records', {}, false],
  ['photos', { id: '1' }, false],
])('an image of %s with %o may leave the phone: %s', (table, row, isRecognized) => {
  expect(isRecognizedMedicalImage(table, row)).toBe(isRecognized)
})

test('rows of images that stay on the phone leave it without them', () => {
  const row = { id: '1', uri: 'a', thumb_uri: 'b', __asset_uri: 'c', caption: 'd' }
  expect(withoutExcludedImage('photos', row)).toEqual({ id: '1', caption: 'd' })
  expect(withoutExcludedImage('lab_reports', row)).toBe(row)
})
