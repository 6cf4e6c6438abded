import type { VideoSource } from 'expo-video'

export interface LoopingFilmProps {
  /** The bundled file, as importing it gives it. */
  film: VideoSource
  /** Otherwise it stands still at its beginning. */
  isPlaying: boolean
  /** Width and height. */
  size: number
}
