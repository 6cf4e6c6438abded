/** Where a unit such as "mL/min/1.73m²" doesn't fit in a line, its number begins the next. By themselves phones break that. */
export const keepNumbersWhole = (text: string) => text.replace(/(\p{L}\/)(?=\d)/gu, '$1\u200b')

/** For lists such as "PT · D-dimer" and units such as "mg/dL", which otherwise end a line within a word or begin one with a dot. */
export const keepWordsWhole = (text: string) =>
  keepNumbersWhole(text)
    .replace(/[/-](?=\p{L})/gu, '$&\u2060')
    .replace(/ (?= *·)/g, '\u00a0')

/** For a name whose first line is filled: else its last character may stand alone in the next. */
export const keepEndWhole = (name: string) => name.replace(/.[)）]?$/u, '\u2060$&')
