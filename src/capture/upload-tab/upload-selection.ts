import type { UploadGroup } from '@/capture/upload-tab/paper-groups'

/** One paper of the Upload tab. Its kind is also the name of the path on which it opens. */
export interface UploadSelection {
  kind: 'report' | 'local-archive' | 'medical-record' | 'medical-document'
  id: string
}

export const isSameSelection = (a: UploadSelection | null, b: UploadSelection | null) =>
  a?.kind === b?.kind && a?.id === b?.id

/** In the order in which a card lists them. */
export function papersOf(group: UploadGroup): UploadSelection[] {
  return [
    ...group.reports.map(({ id }) => ({ kind: 'report' as const, id })),
    ...group.localImageArchives.map(({ id }) => ({ kind: 'local-archive' as const, id })),
    ...group.medicalRecords.map(({ id }) => ({ kind: 'medical-record' as const, id })),
    ...group.medicalDocuments.map(({ id }) => ({ kind: 'medical-document' as const, id })),
  ]
}

export function hasUploadSelection(groups: readonly UploadGroup[], selection: UploadSelection) {
  return groups.some((group) => papersOf(group).some((paper) => isSameSelection(paper, selection)))
}
