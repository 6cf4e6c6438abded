export interface CodeOrigin {
  /** The page's own address in a browser, which the service shares; null elsewhere. */
  readonly page: string | null
  /** The host, with its port, that a development build on a phone was loaded from; null elsewhere. */
  readonly developmentHost: string | null
}
