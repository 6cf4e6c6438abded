/** What a screen reader says of several things, with a pause between them. */
export const joinSpoken = (...parts: readonly (string | null | undefined | false)[]) =>
  parts.filter(Boolean).join('，')
