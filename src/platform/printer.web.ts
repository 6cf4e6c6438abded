import type { Printer } from '@/platform/printer.types'

const titleReadMs = 1000

let frame: HTMLIFrameElement | undefined

export const printer: Printer = {
  makesFiles: false,
  async toPdf() {
    throw new Error('PDF_NOT_SUPPORTED')
  },
  async print(html, name) {
    // The dialog may still read the frame after it was opened, so it stays until the next one.
    frame?.remove()
    frame = document.createElement('iframe')
    // Neither scripts nor forms: the document holds what people and the service wrote.
    frame.setAttribute('sandbox', 'allow-same-origin allow-modals')
    frame.style.cssText = 'position:fixed;width:0;height:0;border:0;visibility:hidden'
    frame.ariaHidden = 'true'
    const loaded = new Promise((resolve) =>
      frame!.addEventListener('load', resolve, { once: true }),
    )
    frame.srcdoc = html
    document.body.append(frame)
    await loaded
    const { title } = document
    document.title = name
    frame.contentWindow!.print()
    // Some browsers read it only after the call has returned, and no event tells when.
    setTimeout(() => {
      if (document.title === name) document.title = title
    }, titleReadMs)
  },
  async removeTraces() {
    frame?.remove()
    frame = undefined
  },
}
