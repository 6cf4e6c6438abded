import { printAsync, printToFileAsync } from 'expo-print'
import { files } from '@/platform/files'
import type { Printer } from '@/platform/printer.types'

/** Where the library writes its files. */
const PRINTED = `${files.cacheDirectory}Print/`

export const printer: Printer = {
  makesFiles: true,
  async toPdf(html, { width, height }) {
    // The phone's large letters would break the pages.
    const { uri } = await printToFileAsync({ html, width, height, textZoom: 100 })
    try {
      return await files.readBytes(uri)
    } finally {
      await files.remove(uri)
    }
  },
  print: (html) => printAsync({ html }),
  removeTraces: () => files.remove(PRINTED),
}
