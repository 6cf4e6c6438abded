// Commas part thousands only where they form whole groups and a point or another group follows:
// the lone one of a specific gravity of 1,025 is a decimal comma.
const WITH_THOUSANDS = String.raw`\d{1,3}(?:(?:,\d{3})+\.\d+|(?:,\d{3}){2,})(?!\d)`
const PLAIN = String.raw`\d+(?:[.,]\d+)?|\.\d+`
// In "5.6E9/L" the power belongs to the unit.
const POWER = String.raw`[eE][+-]?\d{1,2}(?![\d/])`

/** Source of a pattern for a number as laboratories print it; `readPrintedNumber` reads what it finds. */
export const PRINTED_NUMBER = `[-+−－]?(?:${WITH_THOUSANDS}|${PLAIN})(?:${POWER})?`

const FIRST_NUMBER = new RegExp(PRINTED_NUMBER)

/** Null for what no result can be, such as the number of a sample: the database refuses it. */
export function readPrintedNumber(number: string) {
  const digits = /,\d{3}[,.]/.test(number) ? number.replaceAll(',', '') : number.replace(',', '.')
  const value = Number(digits.replace(/^[−－]/, '-'))
  return Math.abs(value) <= Number.MAX_SAFE_INTEGER ? value : null
}

// In "5.6×10⁹/L" the power belongs to the unit, as above.
const POWER_OF_TEN = /^\s*[×xX*]\s*10[\^eE]?([\d⁰¹²³⁴-⁹]{1,2})(?!\s*[\d⁰¹²³⁴-⁹/])/

/** Chinese keyboards write "５．６". */
export function narrowText(text: string) {
  return text.replace(/[！-～]/g, (wide) => wide.normalize('NFKC'))
}

/** The first number of a printed or typed result, such as 5.6 of "约5.6" and 0.5 of "<0.5". */
export function parseReportNumericValue(text: string | null | undefined) {
  const plain = narrowText(text ?? '')
  const found = FIRST_NUMBER.exec(plain)
  if (!found) return null
  const [number] = found
  const [, power] = POWER_OF_TEN.exec(plain.slice(found.index + number.length)) ?? []
  return readPrintedNumber(power ? `${number}e${power.normalize('NFKC')}` : number)
}
