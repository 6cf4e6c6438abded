import { calendarYear } from '@/trends/point-texts'
import type { TrendPoint, TrendTrack } from '@/trends/trend-records'

/** A line of the list of all records. */
export type RecordLine =
  | { kind: 'track'; key: string; track: TrendTrack }
  | { kind: 'year'; key: string; year: number }
  | { kind: 'record'; key: string; track: TrendTrack; point: TrendPoint; isNewest: boolean }

/** Every record of every track, newest first, under its track and its year. */
export function listRecords(tracks: readonly TrendTrack[]): RecordLine[] {
  return tracks.flatMap((track) => {
    const { trackKey } = track
    const lines: RecordLine[] = [{ kind: 'track', key: trackKey, track }]
    let yearAbove: number | null = null
    for (const [index, point] of [...track.points].reverse().entries()) {
      const key = `${trackKey} ${point.id}`
      const year = calendarYear(point.observedAt)
      if (year && year !== yearAbove) lines.push({ kind: 'year', key: `${key} ${year}`, year })
      yearAbove = year
      lines.push({ kind: 'record', key, track, point, isNewest: index === 0 })
    }
    return lines
  })
}
