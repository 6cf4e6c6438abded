import type { Links } from '@/platform/links.types'

export const links: Links = {
  async open(address) {
    const { protocol } = new URL(address)
    if (protocol === 'mailto:' || protocol === 'tel:') {
      location.href = address
      return
    }
    // An address may come from the service: a "javascript:" one would run inside this page.
    if (protocol !== 'https:' && protocol !== 'http:') throw new Error('LINK_NOT_SUPPORTED')
    const page = window.open(address, '_blank')
    if (!page) throw new Error('LINK_REFUSED')
    page.opener = null
  },
  async openAppSettings() {
    throw new Error('NO_APP_SETTINGS')
  },
}
