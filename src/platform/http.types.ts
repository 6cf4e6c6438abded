export type FormPart =
  | { name: string; value: string }
  | { name: string; fileUri: string; fileName: string; contentType: string }

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  url: string
  headers?: Record<string, string>
  body?: string | Uint8Array | { form: readonly FormPart[] }
  /** From sending to the last byte of the answer; none waits for ever. */
  timeoutMs?: number
  signal?: AbortSignal
  onUploadProgress?: (progress: { sentBytes: number; totalBytes: number }) => void
}

export interface HttpResponse {
  status: number
  /** Names in lower case. */
  headers: Record<string, string>
  text: string
}

export interface Http {
  /**
   * Gives the answer whatever its status. Fails only when there is none, with "NETWORK_FAILED",
   * "NETWORK_TIMEOUT" or "NETWORK_ABORTED".
   */
  send(request: HttpRequest): Promise<HttpResponse>
}
