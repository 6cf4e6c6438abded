import { readLocalSession, rememberLocalSession } from '@/account/local-session'
import { API_BASE_URL } from '@/account/service-address'
import { type NewTokens, tokenStorage } from '@/account/token-storage'
import { appInfo } from '@/platform/app-info'
import { http } from '@/platform/http'
import type { HttpRequest } from '@/platform/http.types'
import { isForm } from '@/platform/request-headers'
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
  /** Null without a body; undefined when that is no JSON, as only a refusal may have it. */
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
    const answer = await send(config, {
      headers,
      body: encodeBody(body, headers),
      signal,
      onUploadProgress,
    })
    // What comes late would be stored for an account that has been deleted from the phone.
    if (accountSession) assertAccountSession(accountSession)
    return answer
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

/** Callers tell by these words that an upload may have arrived all the same. */
const failureMessages: Record<string, string> = {
  NETWORK_FAILED: 'Network Error',
  NETWORK_TIMEOUT: 'timeout exceeded',
  NETWORK_ABORTED: 'Request aborted',
}

async function send(
  config: RequestConfig,
  request: Omit<HttpRequest, 'method' | 'url'>,
): Promise<ApiResponse> {
  const { method, url, timeout: timeoutMs } = config
  const answer = await http.send({ ...request, method, url, timeoutMs }).catch((error: Error) => {
    const message = failureMessages[error.message]
    throw message ? new RequestFailure(message, config) : error
  })
  const { status, headers, text } = answer
  const response = { status, headers, data: parseBody(text) }
  if (status < 200 || status >= 300)
    throw new RequestFailure(`Request failed with status ${status}`, config, response)
  // The service itself may never have heard of the request, or done all of it: as after a lost connection.
  if (isPage(response)) throw new RequestFailure(failureMessages.NETWORK_FAILED!, config)
  return response
}

/** Something between the phone and the service, such as the sign-in page of a network, answered in its place. */
const isPage = ({ data }: ApiResponse) => data === undefined

function parseBody(text: string): unknown {
  if (text === '') return null
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

async function request(config: RequestConfig): Promise<ApiResponse> {
  const { accountSession } = config
  const account = captureAccountSession()
  if (accountSession) assertAccountSession(accountSession)
  const accessToken = await tokenStorage.get()
  if (accountSession) assertAccountSession(accountSession)
  try {
    return await sendAs(accessToken, config)
  } catch (refusal) {
    if (!isRequestFailure(refusal, 401)) throw refusal
    const renewed = await renewAccessToken(accessToken)
    // Whoever is signed in by now did not make this request.
    if (!renewed || captureAccountSession() !== account) throw refusal
    return sendAs(renewed, config)
  }
}

/** Gives an access token newer than the refused one, or null when only signing in can bring one. */
async function renewAccessToken(refused: string | null): Promise<string | null> {
  if (!pendingRenewal) {
    // Of many requests refused together, the late ones find the token renewed, or gone with a sign-out.
    const stored = await tokenStorage.get()
    if (stored !== refused) return stored
    pendingRenewal ??= renew().finally(() => {
      pendingRenewal = null
    })
  }
  return pendingRenewal
}

async function renew(): Promise<string | null> {
  const accessToken = await tokenStorage.get()
  const refreshToken = await tokenStorage.getRefresh()
  const session = accessToken ? await readLocalSession(accessToken) : null
  const renewed = refreshToken ? await exchangeToken(refreshToken) : null
  const isSameSignIn = await tokenStorage.replace({ accessToken, refreshToken }, renewed)
  if (!renewed) {
    if (isSameSignIn) onUnauthorized?.()
    return null
  }
  if (!isSameSignIn) throw new Error('LOCAL_DB_ACCOUNT_CHANGED')
  // Without the record the next start only has to ask the service first.
  if (session) await rememberLocalSession(renewed.accessToken, session).catch(() => {})
  return renewed.accessToken
}

/** Gives null when the service refuses the token; no answer is a failure. */
async function exchangeToken(refreshToken: string): Promise<NewTokens | null> {
  const url = `${API_BASE_URL}/auth/refresh`
  const headers = { 'Content-Type': 'application/json' }
  try {
    const { data } = await send(
      { method: 'POST', url, timeout: renewalTimeoutMs },
      { headers, body: JSON.stringify({ refreshToken }) },
    )
    const tokens = data as NewTokens | null
    if (!tokens?.accessToken) throw new Error('TOKEN_RENEWAL_INVALID')
    return tokens
  } catch (error) {
    const isRefused = isRequestFailure(error, 401) || isRequestFailure(error, 403)
    // A page that refuses somebody the way to the service must not cost them their tokens.
    if (isRefused && error.response && !isPage(error.response)) return null
    throw error
  }
}

async function requestTo<Data>(
  method: HttpRequest['method'],
  path: string,
  body: unknown,
  { timeout = defaultTimeoutMs, ...options }: RequestOptions = {},
) {
  // Anything but a path could lead the request, and the token with it, to another host.
  if (!path.startsWith('/')) throw new Error('SERVICE_PATH_INVALID')
  const url = API_BASE_URL + path + encodeParams(options.params)
  return (await request({ ...options, method, url, timeout, body })) as ApiResponse<Data>
}

function encodeParams(params: RequestOptions['params'] = {}): string {
  const fields = Object.entries(params)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
  return fields.length > 0 ? `?${fields.join('&')}` : ''
}

export const apiClient = {
  get: <Data>(path: string, options?: RequestOptions) =>
    requestTo<Data>('GET', path, undefined, options),
  post: <Data>(path: string, body?: unknown, options?: RequestOptions) =>
    requestTo<Data>('POST', path, body, options),
  put: <Data>(path: string, body?: unknown, options?: RequestOptions) =>
    requestTo<Data>('PUT', path, body, options),
  patch: <Data>(path: string, body?: unknown, options?: RequestOptions) =>
    requestTo<Data>('PATCH', path, body, options),
  delete: <Data>(path: string, options?: RequestOptions) =>
    requestTo<Data>('DELETE', path, undefined, options),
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
