/** Where people find help. Settings of the build; the defaults lead nowhere. */
export const SUPPORT_EMAIL = process.env.EXPO_PUBLIC_SUPPORT_EMAIL || 'support@example.com'
export const SUPPORT_XIAOHONGSHU = process.env.EXPO_PUBLIC_SUPPORT_XIAOHONGSHU || 'support-group'
