type TextStyles = Readonly<Record<string, { readonly fontFamily?: string }>>

/**
 * Our own fonts have no Chinese characters. The browser takes those from a font of the system, in the
 * weight that the style names: here the one that stands in the family's name, like "Fraunces_600SemiBold".
 */
export function withWeights<Styles extends TextStyles>(styles: Styles): Styles {
  const complete = Object.entries(styles).map(([name, style]) => {
    const fontWeight = /_(\d00)/.exec(style.fontFamily ?? '')?.[1]
    return [name, fontWeight ? { fontWeight, ...style } : style]
  })
  return Object.fromEntries(complete) as Styles
}
