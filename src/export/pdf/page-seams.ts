/** Stands in a document before what begins a new page: there it can be cut. */
export const SEAM = '<!--page-->'

/** Ends a section that may go on for hundreds of pages, and goes on with it on a new one. */
const SECTION_SEAM = `</section>${SEAM}<section class="section-page-break-before">`

const PIECE_PAGES = 50
/** What lies between two seams can fill several pages. */
const PAGE_LENGTH = { portrait: 4000, landscape: 12_000 }

/**
 * A web view that prints hundreds of pages at once needs more memory than a phone has, so long documents are cut
 * into some that print the same pages.
 */
export function cutIntoPieces(html: string, orientation: keyof typeof PAGE_LENGTH): string[] {
  const bodyStart = html.indexOf('<body>') + '<body>'.length
  const beginning = html.slice(0, bodyStart)
  const pieces: string[] = []
  let pages = Infinity
  for (const part of html.slice(bodyStart).split(SEAM)) {
    const ofPart = Math.ceil(part.length / PAGE_LENGTH[orientation])
    pages += ofPart
    if (pages > PIECE_PAGES) {
      pieces.push(beginning)
      pages = ofPart
    }
    pieces[pieces.length - 1] += part
  }
  return pieces
}

/** Lets a long row of equal blocks be cut about every so many pages. */
export function joinWithSeams(blocks: readonly string[]): string {
  const most = PIECE_PAGES * PAGE_LENGTH.portrait
  let length = 0
  return blocks
    .map((block) => {
      const isCut = length > 0 && length + block.length > most
      length = isCut ? block.length : length + block.length
      return isCut ? SECTION_SEAM + block : block
    })
    .join('')
}
