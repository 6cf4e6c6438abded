import {
  decodePDFRawStream,
  PDFDict,
  PDFDocument,
  PDFName,
  type PDFPage,
  PDFRawStream,
} from '@pdfme/pdf-lib'

/** The pages of a PDF as they can be read: their form and their words, without the spaces. */
export async function readPages(pdf: Uint8Array) {
  const pages = (await PDFDocument.load(pdf)).getPages()
  return pages.map((page) => ({
    isLandscape: page.getWidth() > page.getHeight(),
    text: readText(page).replaceAll(' ', ''),
  }))
}

const decode = (stream: unknown) =>
  stream instanceof PDFRawStream
    ? new TextDecoder('latin1').decode(decodePDFRawStream(stream).decode())
    : ''

function readText(page: PDFPage) {
  const fonts = page.node.Resources()!.lookup(PDFName.of('Font'), PDFDict)
  const letters = new Map(
    fonts.entries().map(([name, font]) => {
      const table = (page.doc.context.lookup(font) as PDFDict).lookup(PDFName.of('ToUnicode'))
      return [name.asString(), readLetters(decode(table))]
    }),
  )
  let text = ''
  let font = readLetters('')
  let isSpelledOut = false
  const steps = /ActualText <FEFF(\w+)>|(EMC)|(\/\S+) \S+ Tf|<(\w+)> Tj/g
  for (const [, spelled, end, name, codes] of decode(page.node.Contents()).matchAll(steps)) {
    // Some signs stand for two letters of the same look, and the page says which is meant.
    if (spelled) text += Buffer.from(spelled, 'hex').swap16().toString('utf16le')
    if (spelled || end) isSpelledOut = !end
    if (name) font = letters.get(name)!
    if (codes && !isSpelledOut) text += font(codes)
  }
  return text
}

/** How the codes of a font are read. */
function readLetters(table: string) {
  const letters = new Map<number, string>()
  const digits = /begincodespacerange\s+<(\w+)>/.exec(table)?.[1]!.length ?? 4
  for (const [, kind, lines] of table.matchAll(/beginbf(char|range)([^]*?)endbf/g)) {
    const numbers = Array.from(lines!.matchAll(/<(\w+)>/g), ([, hex]) => parseInt(hex!, 16))
    const width = kind === 'char' ? 2 : 3
    for (let at = 0; at < numbers.length; at += width) {
      const [first, last, letter] = [
        numbers[at]!,
        numbers[at + width - 2]!,
        numbers[at + width - 1]!,
      ]
      for (let code = first; code <= last; code += 1)
        letters.set(code, String.fromCodePoint(letter + code - first))
    }
  }
  return (codes: string) =>
    Array.from(codes.matchAll(new RegExp(`.{${digits}}`, 'g')), ([code]) =>
      letters.get(parseInt(code, 16)),
    ).join('')
}
