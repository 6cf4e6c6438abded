import type { BrowserContext } from 'playwright-core'

/** Gives the pages a microphone, and a recogniser that hears the sentence as long as it listens. */
export async function scriptSpeech(context: BrowserContext, sentence: string) {
  await context.grantPermissions(['microphone'])
  await context.addInitScript((heard) => {
    class ScriptedRecognition extends EventTarget {
      start() {
        setTimeout(() => {
          this.tell('start')
          this.hear(false)
        })
      }
      stop() {
        setTimeout(() => {
          this.hear(true)
          this.tell('end')
        })
      }
      abort() {
        setTimeout(() => this.tell('end'))
      }
      private hear(isFinal: boolean) {
        const result = Object.assign([{ transcript: heard }], { isFinal })
        this.tell('result', { resultIndex: 0, results: [result] })
      }
      private tell(type: string, details = {}) {
        this.dispatchEvent(Object.assign(new Event(type), details))
      }
    }
    Object.assign(globalThis, { SpeechRecognition: ScriptedRecognition })
  }, sentence)
}
