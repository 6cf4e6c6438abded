import { useCallback, useRef, useState } from 'react'
import type { UploadGroup } from '@/capture/upload-tab/paper-groups'
import {
  hasUploadSelection,
  isSameSelection,
  papersOf,
  type UploadSelection,
} from '@/capture/upload-tab/upload-selection'

/** Runs the step once the report beside the list may be left: at once, or after asking. */
type ExitGuard = (step: () => void) => void

interface UploadWorkspaceOptions {
  /** At least one. */
  groups: readonly UploadGroup[]
  openCard: (group: UploadGroup) => void
  reload: () => void
}

/** Which paper is shown beside the list: always one, the first until the person chooses. */
export function useUploadWorkspace({ groups, openCard, reload }: UploadWorkspaceOptions) {
  const [selection, setSelection] = useState<UploadSelection | null>(null)
  /** Counted, for whoever leaves a report may be led to the same one anew. */
  const [visits, setVisits] = useState(0)
  const [hasUnsavedEdits, setUnsavedEdits] = useState(false)
  /** What the report turned out to be, until the list holds it too. */
  const [conversion, setConversion] = useState<UploadSelection | null>(null)
  const guard = useRef<ExitGuard | null>(null)

  function select(next: UploadSelection | null) {
    setSelection(next)
    setVisits((count) => count + 1)
    setUnsavedEdits(false)
    setConversion(null)
  }

  const isListed = selection && hasUploadSelection(groups, selection)
  const [first] = groups
  if (conversion && hasUploadSelection(groups, conversion)) {
    select(conversion)
  } else if (first && !isListed && !conversion && !hasUnsavedEdits) {
    select(papersOf(first)[0]!)
    openCard(first)
  }

  return {
    selection,
    visits,
    choose(next: UploadSelection) {
      if (isSameSelection(next, selection)) return
      if (guard.current) guard.current(() => select(next))
      else select(next)
    },
    /** For the report that is shown. */
    host: {
      onDirtyChange: setUnsavedEdits,
      onExitGuardChange: useCallback((next: ExitGuard | null) => {
        guard.current = next
      }, []),
      onExit() {
        select(null)
        reload()
      },
      onConverted(next: UploadSelection) {
        setConversion(next)
        reload()
      },
    },
  }
}
