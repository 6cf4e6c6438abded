import type { Sql } from '@/platform/database.types'
import { addColumns } from '@/store/schema/add-columns'

export const TIMELINE_SCHEMA = `
CREATE TABLE IF NOT EXISTS manual_timeline_records (
  id TEXT PRIMARY KEY,
  record_type TEXT NOT NULL,
  record_date TEXT NOT NULL,
  auto_generated_from_medical_records INTEGER NOT NULL DEFAULT 0,
  title TEXT,
  hospital_name TEXT,
  department_name TEXT,
  doctor_name TEXT,
  examination_notes TEXT,
  notes TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_manual_timeline_records_date
  ON manual_timeline_records(record_date DESC, created_at DESC);

CREATE TABLE IF NOT EXISTS manual_timeline_medications (
  id TEXT PRIMARY KEY,
  record_id TEXT NOT NULL,
  name TEXT NOT NULL,
  strength TEXT,
  directions TEXT,
  position INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_manual_timeline_medications_record
  ON manual_timeline_medications(record_id, position, created_at);

CREATE TABLE IF NOT EXISTS manual_timeline_attachments (
  id TEXT PRIMARY KEY,
  record_id TEXT NOT NULL,
  image_uri TEXT NOT NULL,
  position INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_manual_timeline_attachments_record
  ON manual_timeline_attachments(record_id, position, created_at);

CREATE TABLE IF NOT EXISTS manual_timeline_medication_suppressions (
  record_date TEXT PRIMARY KEY,
  created_at TEXT NOT NULL,
  reason TEXT NOT NULL DEFAULT 'user_deleted_auto_plan'
);

CREATE TABLE IF NOT EXISTS medical_records (
  id TEXT PRIMARY KEY,
  image_uri TEXT,
  document_type TEXT NOT NULL DEFAULT 'medical_record',
  hospital_name TEXT,
  department_name TEXT,
  visit_date TEXT,
  chief_complaint TEXT,
  diagnosis TEXT,
  treatment TEXT,
  notes TEXT,
  created_at TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL DEFAULT '',
  present_illness TEXT,
  past_history TEXT,
  prescribed_medications TEXT
);

CREATE TABLE IF NOT EXISTS medical_documents (
  id TEXT PRIMARY KEY,
  image_uri TEXT,
  title_raw TEXT,
  hospital_name TEXT,
  department_name TEXT,
  doctor_name TEXT,
  document_date TEXT,
  sections_json TEXT NOT NULL DEFAULT '[]',
  raw_text TEXT NOT NULL DEFAULT '',
  extraction_version INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL DEFAULT ''
);
CREATE INDEX IF NOT EXISTS idx_medical_documents_visit
  ON medical_documents(hospital_name, document_date);

CREATE TABLE IF NOT EXISTS local_image_archives (
  id TEXT PRIMARY KEY,
  image_uri TEXT NOT NULL,
  archive_date TEXT NOT NULL,
  archive_time TEXT,
  source_kind TEXT,
  hospital_name TEXT NOT NULL,
  department_name TEXT,
  doctor_name TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_local_image_archives_visit
  ON local_image_archives(hospital_name, archive_date);

CREATE TABLE IF NOT EXISTS consult_recordings (
  id TEXT PRIMARY KEY,
  hospital_name TEXT,
  department_name TEXT,
  recorded_at TEXT NOT NULL,
  duration_sec INTEGER NOT NULL DEFAULT 0,
  audio_uri TEXT NOT NULL,
  transcript TEXT NOT NULL DEFAULT '',
  diarization_json TEXT,
  summary_json TEXT,
  organized_at TEXT,
  created_at TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL DEFAULT ''
);
CREATE INDEX IF NOT EXISTS idx_consult_recordings_recorded_at
  ON consult_recordings(recorded_at);

CREATE TABLE IF NOT EXISTS visit_notes (
  id TEXT PRIMARY KEY,
  hospital_name TEXT,
  department_name TEXT,
  visited_at TEXT NOT NULL,
  preferred_mode TEXT NOT NULL DEFAULT 'normal',
  prepared_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_visit_notes_visited_at
  ON visit_notes(visited_at);

CREATE TABLE IF NOT EXISTS visit_note_jots (
  id TEXT PRIMARY KEY,
  visit_note_id TEXT NOT NULL,
  content TEXT NOT NULL,
  raw_content TEXT,
  category TEXT,
  source TEXT NOT NULL DEFAULT 'typed',
  is_polished INTEGER NOT NULL DEFAULT 0,
  position INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (visit_note_id) REFERENCES visit_notes(id) ON DELETE CASCADE
);
CREATE INDEX IF NOT EXISTS idx_visit_note_jots_note_position
  ON visit_note_jots(visit_note_id, position, created_at);
`

/** Gives files of earlier versions the columns that they lack. */
export async function upgradeTimelineSchema(db: Sql) {
  await addColumns(db, 'consult_recordings', [
    'diarization_json TEXT',
    'summary_json TEXT',
    'organized_at TEXT',
  ])
  await addColumns(db, 'medical_records', [
    'department_name TEXT',
    'present_illness TEXT',
    'past_history TEXT',
    'prescribed_medications TEXT',
    "document_type TEXT NOT NULL DEFAULT 'medical_record'",
  ])
  await addColumns(db, 'manual_timeline_records', [
    'auto_generated_from_medical_records INTEGER NOT NULL DEFAULT 0',
  ])
  await addColumns(db, 'local_image_archives', ['source_kind TEXT'])
  await addColumns(db, 'medical_documents', ['doctor_name TEXT'])
}
