/*
 * Keeps a list, for each account, of the image ids that were uploaded, and answers which of them
 * it has. The bytes of an image are received but not stored. Upload and remove can both be
 * repeated without an error.
 */
import { Hono } from 'hono'
import { file, readBody, readForm, text, type ServiceEnv, type ServiceTools } from './endpoints.ts'

/**
 * An empty list passes. A longer one, or one with anything but strings, gives undefined, which
 * `readBody` turns into a 400.
 */
const upTo500Texts = (value: unknown) =>
  Array.isArray(value) && value.length <= 500 && value.every((each) => typeof each === 'string')
    ? (value as string[])
    : undefined

/** Copies of the images of saved papers, of which this service only remembers that it has them. */
export function memberImageEndpoints({ db, signedIn }: ServiceTools) {
  // The rows go away with their account, as the database is opened with foreign keys enforced.
  db.exec(`CREATE TABLE IF NOT EXISTS member_images (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    id TEXT NOT NULL,
    PRIMARY KEY (account_id, id)
  )`)
  const app = new Hono<ServiceEnv>()

  app.post('/member-report-images/status', async (c) => {
    const { clientImageIds } = await readBody(c, { clientImageIds: upTo500Texts })
    const kept = db.all<{ id: string }>('SELECT id FROM member_images WHERE account_id = ?', [
      signedIn(c).id,
    ])
    const ids = new Set(kept.map(({ id }) => id))
    // The answer keeps the order of the question, and an id that was asked twice comes back twice.
    return c.json({ retainedClientImageIds: clientImageIds.filter((id) => ids.has(id)) })
  })

  app.post('/member-report-images/upload', async (c) => {
    // The kind and a file that isn't empty are required, though only the id is used.
    const { clientImageId } = await readForm(c, { clientImageId: text, sourceKind: text, file })
    const image = [signedIn(c).id, clientImageId]
    db.run('INSERT OR IGNORE INTO member_images (account_id, id) VALUES (?, ?)', image)
    return c.body(null, 204)
  })

  app.post('/member-report-images/remove', async (c) => {
    const { clientImageId } = await readBody(c, { clientImageId: text })
    const image = [signedIn(c).id, clientImageId]
    db.run('DELETE FROM member_images WHERE account_id = ? AND id = ?', image)
    return c.body(null, 204)
  })

  return app
}
