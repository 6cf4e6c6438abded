import { readLocalSession, rememberLocalSession } from '@/account/local-session'
import { API_BASE_URL } from '@/account/service-address'
import { tokenStorage } from '@/account/token-storage'
import { appInfo } from '@/platform/app-info'
import { http } from '@/platform/http'
import type { FormPart, HttpRequest } from '@/platform/http.types'
import {
  assertAccountSession,
  captureAccountSession,
  type AccountSession,
} from '@/store/account-session'

export interface RequestOptions {
  timeout?: number
  headers?: Record<string, string>
  /** Fields of the address; those without a value are left out. */
  params?: Record<string, string | number | boolean | null | undefined>
  /** Work for this account only: once it has changed, nothing is sent. */
  accountSession?: AccountSession
  signal?: AbortSignal
  onUploadProgress?: HttpRequest['onUploadProgress']
}

export interface RequestConfig extends RequestOptions {
  method: HttpRequest['method']
  url: string
  timeout: number
  body?: unknown
}

export interface ApiResponse<Data = unknown> {
  data: Data
  status: number
  /** Names in lower case. */
  headers: Record<string, string>
}

/** A request that the service refused or never answered; without an answer there is no `response`. */
export class RequestFailure extends Error {
  readonly config: RequestConfig
  readonly response: ApiResponse | undefined

  constructor(message: string, config: RequestConfig, response?: ApiResponse) {
    super(message)
    this.config = config
    this.response = response
  }

  /** The service's own word for what went wrong, such as "AI_PROCESSING_CONSENT_REQUIRED". */
  get code(): string | undefined {
    const code = (this.response?.data as { code?: unknown } | null)?.code
    return typeof code === 'string' ? code : undefined
  }
}

export function isRequestFailure(error: unknown, status?: number): error is RequestFailure {
  return error instanceof RequestFailure && (!status || error.response?.status === status)
}

/** Asked when the app may be too old, so a refusal for that reason says nothing new here. */
export const RELEASE_PATH = '/app-releases/android/current'

const defaultTimeoutMs = 120_000
const renewalTimeoutMs = 15_000

let onUnauthorized: (() => void) | null = null
let onAppUpdateRequired: (() => void) | null = null
let pendingRenewal: Promise<string | null> | null = null

/** Called when the service no longer accepts the stored tokens. */
export function setOnUnauthorized(hook: (() => void) | null) {
  onUnauthorized = hook
}

/** Called whenever the service answers that this version of the app is too old. */
export function setOnAppUpdateRequired(hook: (() => void) | null) {
  onAppUpdateRequired = hook
}

async function sendAs(accessToken: string | null, config: RequestConfig): Promise<ApiResponse> {
  const { accountSession, body, signal, onUploadProgress } = config
  const headers: Record<string, string> = {
    ...config.headers,
    'X-Orivane-Platform': 'android',
    'X-Orivane-Version-Code': appInfo.buildNumber,
    'X-Orivane-Version-Name': appInfo.versionName,
    'X-Orivane-Distribution': 'website',
  }
  if (accessToken) headers.Authorization = `Bearer ${accessToken}`
  try {
    return await send(config, {
      headers,
      body: encodeBody(body, headers),
      signal,
      onUploadProgress,
    })
  } catch (error) {
    if (accountSession) assertAccountSession(accountSession)
    if (isRequestFailure(error, 426) && config.url !== API_BASE_URL + RELEASE_PATH)
      onAppUpdateRequired?.()
    throw error
  }
}

function encodeBody(body: unknown, headers: Record<string, string>): HttpRequest['body'] {
  if (isForm(body) || body instanceof Uint8Array) return body
  if (body === undefined) return undefined
  headers['Content-Type'] ??= 'application/json'
  return JSON.stringify(body)
}

function isForm(body: unknown): body is { form: readonly FormPart[] } {
  return typeof body === 'object' && body !== null && 'form' in body && Array.isArray(body.form)
}

const failureMessages: Record<string, string> = {
  NETWORK_TIMEOUT: 'timeout exceeded',
  NETWORK_ABORTED: 'Request aborted',
}

async function send(
  config: RequestConfig,
  request: Omit<HttpRequest, 'method' | 'url'>,
): Promise<ApiResponse> {
  const { method, url, timeout: timeoutMs } = config
  const answer = await http.send({ ...request, method, url, timeoutMs }).catch((error: Error) => {
    throw new RequestFailure(failureMessages[error.message] ?? 'Network Error', config)
  })
  const { status, headers, text } = answer
  const response = { status, headers, data: parseBody(text) }
  if (status >= 200 && status < 300) return response
  throw new RequestFailure(`Request failed with status ${status}`, config, response)
}

function parseBody(text: string): unknown {
  if (text === '') return null
  try {
    return JSON.parse(text)
  } catch {
    // Something between the phone and the service answered in its place.
    return text
  }
}

async function readTokenFor({ accountSession }: RequestConfig) {
  if (accountSession) assertAccountSession(accountSession)
  const accessToken = await tokenStorage.get()
  if (accountSession) assertAccountSession(accountSession)
  return accessToken
}

async function request(config: RequestConfig): Promise<ApiResponse> {
  const account = captureAccountSession()
  const accessToken = await readTokenFor(config)
  try {
    return await sendAs(accessToken, config)
  } catch (error) {
    if (!isRequestFailure(error, 401)) throw error
    const renewed = await renewAccessToken(accessToken)
    // Whoever is signed in by now did not make this request.
    if (!renewed || captureAccountSession() !== account) throw error
  }
  return sendAs(await readTokenFor(config), config)
}

/** Gives an access token newer than the refused one, or null when only signing in can bring one. */
async function renewAccessToken(refused: string | null): Promise<string | null> {
  if (!pendingRenewal) {
    // Of many requests that fail together, the late ones find the token renewed already.
    const stored = await tokenStorage.get()
    if (stored && stored !== refused) return stored
    pendingRenewal ??= renew().finally(() => {
      pendingRenewal = null
    })
  }
  return pendingRenewal
}

async function renew(): Promise<string | null> {
  const refreshToken = await tokenStorage.getRefresh()
  const accessToken = await tokenStorage.get()
  const isStillCurrent = async () =>
    (await tokenStorage.get()) === accessToken && (await tokenStorage.getRefresh()) === refreshToken
  const signOut = async () => {
    if (!(await isStillCurrent())) return null
    await tokenStorage.clear()
    onUnauthorized?.()
    return null
  }
  if (!refreshToken) return signOut()

  const session = accessToken ? await readLocalSession(accessToken) : null
  let answer: ApiResponse
  try {
    answer = await send(
      { method: 'POST', url: `${API_BASE_URL}/auth/refresh`, timeout: renewalTimeoutMs },
      { headers: { 'Content-Type': 'application/json' }, body: JSON.stringify({ refreshToken }) },
    )
  } catch (error) {
    if (isRequestFailure(error, 401) || isRequestFailure(error, 403)) return signOut()
    throw error
  }
  if (!(await isStillCurrent())) throw new Error('LOCAL_DB_ACCOUNT_CHANGED')

  const renewed = answer.data as { accessToken: string; refreshToken?: string }
  await tokenStorage.save(renewed.accessToken, renewed.refreshToken)
  // Without the record the next start only has to ask the service first.
  if (session) await rememberLocalSession(renewed.accessToken, session).catch(() => {})
  return renewed.accessToken
}

function requestTo(
  method: HttpRequest['method'],
  path: string,
  body: unknown,
  { timeout = defaultTimeoutMs, ...options }: RequestOptions = {},
) {
  // Anything but a path could lead the request, and the token with it, to another host.
  if (!path.startsWith('/')) throw new Error('SERVICE_PATH_INVALID')
  const url = API_BASE_URL + path + encodeParams(options.params)
  return request({ ...options, method, url, timeout, body })
}

function encodeParams(params: RequestOptions['params'] = {}): string {
  const fields = Object.entries(params)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
  return fields.length > 0 ? `?${fields.join('&')}` : ''
}

export const apiClient = {
  get: <Data>(path: string, options?: RequestOptions) =>
    requestTo('GET', path, undefined, options) as Promise<ApiResponse<Data>>,
  post: <Data>(path: string, body?: unknown, options?: RequestOptions) =>
    requestTo('POST', path, body, options) as Promise<ApiResponse<Data>>,
  put: <Data>(path: string, body?: unknown, options?: RequestOptions) =>
    requestTo('PUT', path, body, options) as Promise<ApiResponse<Data>>,
  patch: <Data>(path: string, body?: unknown, options?: RequestOptions) =>
    requestTo('PATCH', path, body, options) as Promise<ApiResponse<Data>>,
  delete: <Data>(path: string, options?: RequestOptions) =>
    requestTo('DELETE', path, undefined, options) as Promise<ApiResponse<Data>>,
}

/** The client for work that belongs to one account and must end with it. */
export function accountApiClient(accountSession: AccountSession) {
  return {
    get: <Data>(path: string, options?: RequestOptions) =>
      apiClient.get<Data>(path, { ...options, accountSession }),
    post: <Data>(path: string, body?: unknown, options?: RequestOptions) =>
      apiClient.post<Data>(path, body, { ...options, accountSession }),
    put: <Data>(path: string, body?: unknown, options?: RequestOptions) =>
      apiClient.put<Data>(path, body, { ...options, accountSession }),
    delete: <Data>(path: string, options?: RequestOptions) =>
      apiClient.delete<Data>(path, { ...options, accountSession }),
  }
}
