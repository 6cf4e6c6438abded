/** Marks of what was done once in this file, such as moving rows to a new form. */
export const MIGRATION_META_SCHEMA = `
CREATE TABLE IF NOT EXISTS migration_meta (
  key TEXT PRIMARY KEY,
  value TEXT NOT NULL
);
`
