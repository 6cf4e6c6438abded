/** A file's name is plain ASCII: the phone would percent-encode anything else. */
export type FormPart =
  | { name: string; value: string }
  | { name: string; fileUri: string; fileName: string; contentType: string }

export interface ExchangeLimits {
  /** From sending to the last byte of the answer. Without it 120000 for `http`, 300000 for a download. */
  timeoutMs?: number
  signal?: AbortSignal
}

export interface HttpRequest extends ExchangeLimits {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  url: string
  headers?: Record<string, string>
  /**
   * A form writes its own "Content-Type"; one among the headers is left out. The phone turns bytes into a
   * longer text before it sends them: large ones go as a file of a form.
   */
  body?: string | Uint8Array | { form: readonly FormPart[] }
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
   * Gives the answer whatever its status. Fails when there is none, with "NETWORK_FAILED",
   * "NETWORK_TIMEOUT" or "NETWORK_ABORTED", and with "FILE_NOT_FOUND" before anything is sent when a
   * file of the form is missing. Redirects are followed; to another origin without "Authorization".
   */
  send(request: HttpRequest): Promise<HttpResponse>
}
