/** The decoded names along the path of a local file's URI, or null when it is none or could lead astray. */
export function readFileUri(uri: string): string[] | null {
  const path = /^file:\/\/\/([^?#]*)$/.exec(uri)?.[1]
  if (path == null) return null
  const names: string[] = []
  for (const part of path.replace(/\/+$/, '').split('/')) {
    const name = decode(part)
    if (!name || !isPlainName(name)) return null
    names.push(name)
  }
  return names
}

export function writeFileUri(names: readonly string[]): string {
  return `file:///${names.map(encodeURIComponent).join('/')}`
}

function decode(text: string): string | null {
  try {
    return decodeURIComponent(text)
  } catch {
    return null
  }
}

/** Also a name that only a second decoding, by whoever gets it next, would turn into a way out. */
function isPlainName(name: string): boolean {
  if (name === '.' || name === '..' || /[/\\\0]/.test(name)) return false
  const again = decode(name)
  return again === null || again === name || isPlainName(again)
}
