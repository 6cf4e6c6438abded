export interface DeviceLocale {
  languageCode: string | null
  regionCode: string | null
}

export interface DeviceLocales {
  /** In the order of the person's preference, read afresh at each call. */
  list(): DeviceLocale[]
}
