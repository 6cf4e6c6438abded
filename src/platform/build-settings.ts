/** The service's address, where the build doesn't find it by itself. */
export const SERVICE_ADDRESS = process.env.EXPO_PUBLIC_SERVICE_ADDRESS || ''

/** Where people find help. The defaults lead nowhere. */
export const SUPPORT_EMAIL = process.env.EXPO_PUBLIC_SUPPORT_EMAIL || 'support@example.com'
export const SUPPORT_XIAOHONGSHU = process.env.EXPO_PUBLIC_SUPPORT_XIAOHONGSHU || 'support-group'

/** The number under which the app is registered in mainland China; without one nothing is said of it. */
export const APP_FILING_NUMBER = process.env.EXPO_PUBLIC_APP_FILING_NUMBER || ''

/** Where anyone can look that number up. */
export const APP_FILING_QUERY_PAGE =
  process.env.EXPO_PUBLIC_APP_FILING_QUERY_PAGE || 'https://beian.miit.gov.cn/'

/** Shown in an empty e-mail field. */
export const SAMPLE_EMAIL = process.env.EXPO_PUBLIC_SAMPLE_EMAIL || 'name@example.com'

/** Who answers for the app in its legal documents. */
export const APP_MAKER = process.env.EXPO_PUBLIC_MAKER_NAME || 'Orivane Team'
