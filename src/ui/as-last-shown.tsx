import { memo, type ReactNode } from 'react'

/** The owner of a sheet or dialog often lets go of what it showed in the moment that it hides it. */
export const AsLastShown = memo(
  ({ children }: { visible: boolean; children: ReactNode }) => children,
  (_, next) => !next.visible,
)
