import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect, useState } from 'react'
import { appState } from '@/platform/app-state'
import type { LoopingFilmProps } from '@/platform/looping-film.types'

/** A film without sound that plays over and over while the app is looked at. */
export function LoopingFilm({ film, isPlaying, size }: LoopingFilmProps) {
  const isInForeground = useIsInForeground()
  const player = useVideoPlayer(film, (created) => {
    created.loop = true
    created.muted = true
    created.volume = 0
    created.keepScreenOnWhilePlaying = false
    created.allowsExternalPlayback = false
    created.staysActiveInBackground = false
  })

  // In a browser a player only plays once its view stands, so this can't be part of making it.
  useEffect(() => {
    if (isPlaying && isInForeground) return player.play()
    player.pause()
    if (!isPlaying) player.seekBy(-player.currentTime)
  }, [player, isPlaying, isInForeground])

  return (
    <VideoView
      player={player}
      nativeControls={false}
      fullscreenOptions={{ enable: false }}
      allowsPictureInPicture={false}
      playsInline
      contentFit="cover"
      // Android clips no other kind to a round frame.
      surfaceType="textureView"
      style={{ width: size, height: size }}
    />
  )
}

function useIsInForeground() {
  const [isInForeground, setInForeground] = useState(appState.isInForeground)
  useEffect(() => appState.subscribe(setInForeground), [])
  return isInForeground
}
