/** On a phone the family alone chooses the weight: another one can make the system replace the font. */
export function withWeights<Styles>(styles: Styles): Styles {
  return styles
}
