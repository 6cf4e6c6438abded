import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { C } from '@/ui/tokens'

/** Outlines on a ground of 26 by 26. Those that enclose an area are filled softly where `fill` says so. */
const outlines: Partial<Record<string, { path: string; fill?: boolean }>> = {
  bell: {
    path: 'M6 18.5c1.3-1.6 1.9-3.3 1.9-5.4v-1.6a5.1 5.1 0 0 1 10.2 0v1.6c0 2.1.6 3.8 1.9 5.4ZM11 21.4c.9 1 3.1 1 4 0',
    fill: true,
  },
  shield: {
    path: 'M13 3.8 5.4 6.6v5.8c0 4.7 3.1 8.1 7.6 9.9 4.5-1.8 7.6-5.2 7.6-9.9V6.6ZM9.6 13l2.5 2.5 4.5-4.8',
    fill: true,
  },
  wrench: {
    path: 'M20.8 8.2a5.3 5.3 0 0 1-7 5.5l-6 6a2.4 2.4 0 0 1-3.4-3.4l6-6a5.3 5.3 0 0 1 6.8-6.7L14 6.8l.5 2.9 2.9.5 3.1-3.1c.2.4.3.7.3 1.1Z',
  },
  sparkles: {
    path: 'M11.5 5.5c.9 4.9 2.7 6.7 7.6 7.6-4.9.9-6.7 2.7-7.6 7.6-.9-4.9-2.7-6.7-7.6-7.6 4.9-.9 6.7-2.7 7.6-7.6ZM20 3.6v4M18 5.6h4M20.6 18.4v3M19.1 19.9h3',
  },
  heart: {
    path: 'M13 21.3C7.6 17.6 4.6 14.4 4.6 10.7A4.5 4.5 0 0 1 13 8.4a4.5 4.5 0 0 1 8.4 2.3c0 3.7-3 6.9-8.4 10.6Z',
  },
  file: {
    path: 'M6.5 4.2h8.7l4.6 4.6v13H6.5ZM15 4.4v4.6h4.6M9.8 12.6h6.4M9.8 15.6h6.4M9.8 18.6h4',
  },
}

interface AnnouncementIconMarkProps {
  /** A name that isn't known draws the bell. */
  name: string
  color?: string
  size?: number
}

export function AnnouncementIconMark({ name, color, size = 26 }: AnnouncementIconMarkProps) {
  if (name === 'info') {
    return (
      <Svg aria-hidden width={11} height={11} viewBox="0 0 11 11" fill={color ?? C.paper}>
        <Circle cx={5.5} cy={2} r={1.2} />
        <Rect x={4.5} y={4.3} width={2} height={5.2} rx={1} />
      </Svg>
    )
  }
  const { path, fill } = (Object.hasOwn(outlines, name) && outlines[name]) || outlines.bell!
  return (
    <Svg aria-hidden width={size} height={size} viewBox="0 0 26 26">
      <Path
        d={path}
        fill={fill ? C.sageSoft : 'none'}
        stroke={color ?? C.sageDeep}
        strokeWidth={1.7}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  )
}
