import type { Socket } from 'node:net'
import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { User } from './account-store.ts'
import type { ServiceDatabase } from './database.ts'

/** What a test can make of a repair: it comes to nothing, to half of the reports, or rests for a while. */
export type RepairFate = 'fails' | 'keeps half' | 'waits'

export type ServiceEnv = {
  /** The connection is missing when a test calls the service without one. */
  Bindings: { incoming?: { socket: Socket } }
  Variables: { reads?: string; repair?: RepairFate }
}
export type ServiceContext<Path extends string = string> = Context<ServiceEnv, Path>

/** What every group of endpoints works with. */
export interface ServiceTools {
  db: ServiceDatabase
  now: () => number
  /**
   * The account whose token the request carries; answers 401 when there is none. Ask after the body
   * was read: an account can be deleted while a body is on its way.
   */
  signedIn(c: ServiceContext): User
}

/** Thrown anywhere in an endpoint, it becomes the answer. */
export class ServiceError extends Error {
  readonly status: ContentfulStatusCode
  readonly code: string
  readonly retryAfterSeconds: number | undefined

  constructor(
    status: ContentfulStatusCode,
    code: string,
    message: string,
    retryAfterSeconds?: number,
  ) {
    super(message)
    this.status = status
    this.code = code
    this.retryAfterSeconds = retryAfterSeconds
  }
}

export function answerError(c: ServiceContext, error: ServiceError) {
  const { status, code, message, retryAfterSeconds: retryAfter } = error
  if (retryAfter === undefined) return c.json({ code, message }, status)
  return c.json({ code, message, retryAfter }, status, { 'Retry-After': String(retryAfter) })
}

/** Gives the value as the service keeps it, or undefined when it isn't one. */
type FieldReader<T> = (value: unknown) => T | undefined
type FieldReaders = Record<string, FieldReader<unknown>>
type FieldsOf<Readers extends FieldReaders> = {
  [Name in keyof Readers]: Exclude<ReturnType<Readers[Name]>, undefined>
}

export const text: FieldReader<string> = (value) =>
  typeof value === 'string' && value !== '' ? value : undefined

export const flag: FieldReader<boolean> = (value) =>
  typeof value === 'boolean' ? value : undefined

export const file: FieldReader<File> = (value) =>
  value instanceof File && value.size > 0 ? value : undefined

export const number: FieldReader<number> = (value) =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined

/** Whoever asks for it names what the list holds; this only tells that it is one. */
export const listOf =
  <Item>(): FieldReader<Item[]> =>
  (value) =>
    Array.isArray(value) ? value : undefined

/** Lets a field be missing. */
export const optional =
  <T>(read: FieldReader<T>): FieldReader<T | null> =>
  (value) =>
    value === undefined ? null : read(value)

const maxJsonBytes = 64 * 1024
/** For requests that carry rows of the record. */
export const maxRowsBytes = 16 * 1024 * 1024

async function readText(request: Request, maxBytes: number): Promise<string> {
  const chunks: Uint8Array[] = []
  let size = 0
  for await (const chunk of request.body ?? []) {
    size += chunk.length
    if (size > maxBytes) {
      throw new ServiceError(413, 'BODY_TOO_LARGE', 'The request is too large.')
    }
    chunks.push(chunk)
  }
  return Buffer.concat(chunks).toString()
}

/** Gives undefined for what isn't JSON, and for a body that broke off on its way. */
export async function readJson(c: ServiceContext, maxBytes = maxJsonBytes): Promise<unknown> {
  try {
    return JSON.parse(await readText(c.req.raw, maxBytes))
  } catch (error) {
    if (error instanceof ServiceError) throw error
    return undefined
  }
}

/** Reads a JSON object with these fields, a small one unless told otherwise; other fields are ignored. */
export async function readBody<Readers extends FieldReaders>(
  c: ServiceContext,
  readers: Readers,
  maxBytes?: number,
): Promise<FieldsOf<Readers>> {
  const body = await readJson(c, maxBytes)
  if (typeof body !== 'object' || body === null) {
    throw new ServiceError(400, 'BODY_INVALID', 'The request needs a JSON object.')
  }
  return readFields(body, readers)
}

const maxFormBytes = 32 * 1024 * 1024

/** The same of a form, whose fields may be files. */
export async function readForm<Readers extends FieldReaders>(
  c: ServiceContext,
  readers: Readers,
): Promise<FieldsOf<Readers>> {
  if (!(Number(c.req.header('Content-Length')) <= maxFormBytes)) {
    throw new ServiceError(413, 'BODY_TOO_LARGE', 'The request is too large.')
  }
  const form = await c.req.parseBody().catch(() => {
    throw new ServiceError(400, 'BODY_INVALID', 'The request needs a form.')
  })
  return readFields(form, readers)
}

function readFields<Readers extends FieldReaders>(
  body: object,
  readers: Readers,
): FieldsOf<Readers> {
  const values = new Map<string, unknown>(Object.entries(body))
  const fields = Object.entries(readers).map(([name, read]) => {
    const value = read(values.get(name))
    if (value === undefined) {
      throw new ServiceError(400, 'FIELD_INVALID', `The field "${name}" is missing or not valid.`)
    }
    return [name, value]
  })
  return Object.fromEntries(fields)
}
