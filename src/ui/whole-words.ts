/** For lists such as "PT · D-dimer" and units such as "mg/dL", which otherwise end a line within a word or begin one with a dot. */
export const keepWordsWhole = (text: string) =>
  text.replace(/[/-](?=\p{L})/gu, '$&\u2060').replace(/ (?= *·)/g, '\u00a0')
