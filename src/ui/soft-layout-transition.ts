import { LayoutAnimation } from 'react-native'
import { M } from '@/ui/tokens'

/** Called just before a change of state: what it adds, moves or removes then does so softly. */
export function configureSoftLayoutTransition(
  reduceMotion: boolean,
  durationMs: number = M.duration.layout,
) {
  if (reduceMotion) return
  const { Types, Properties } = LayoutAnimation
  const fade = { type: Types.easeInEaseOut, property: Properties.opacity }
  LayoutAnimation.configureNext({
    duration: durationMs,
    create: fade,
    update: { type: Types.easeInEaseOut },
    delete: fade,
  })
}
