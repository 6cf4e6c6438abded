import film from '@assets/films/recog-loop-silent.webm'
import { use } from 'react'
import { StyleSheet, View } from 'react-native'
import { LoopingFilm } from '@/platform/looping-film'
import { ScreenInSight } from '@/ui/screen-place'
import { SoftGlow } from '@/ui/soft-glow'

/** A butterfly that reads a report, line by line. */
export function RecognitionLoopScene({ paused, size }: { paused: boolean; size: number }) {
  const isInSight = use(ScreenInSight)
  // The edges of the film stay outside of the round frame.
  const filmSize = size * 1.14
  return (
    <View aria-hidden style={[styles.scene, { width: size, height: size }]}>
      <SoftGlow size={size * 1.3} />
      <View style={[styles.frame, { width: size, height: size, borderRadius: size / 2 }]}>
        <View style={{ margin: -0.07 * size }}>
          <LoopingFilm film={film} isPlaying={!paused && isInSight} size={filmSize} />
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  scene: { alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  frame: { overflow: 'hidden' },
})
