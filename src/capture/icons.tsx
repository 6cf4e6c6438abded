import Svg, { Path } from 'react-native-svg'

const shapes = {
  picture:
    'M6.5 4.5h11a2 2 0 0 1 2 2v11a2 2 0 0 1-2 2h-11a2 2 0 0 1-2-2v-11a2 2 0 0 1 2-2ZM8.8 10.1a1.1 1.1 0 1 0 0-2.2 1.1 1.1 0 0 0 0 2.2ZM5 16.5l4-4 3.2 3.2 2.6-2.6 4.4 4.2',
  check: 'M5 12.5 9.8 17 19 7.5',
} as const

interface CaptureIconProps {
  name: keyof typeof shapes
  color: string
  size?: number
}

export function CaptureIcon({ name, color, size = 22 }: CaptureIconProps) {
  return (
    <Svg aria-hidden width={size} height={size} viewBox="0 0 24 24" fill="none">
      <Path
        d={shapes[name]}
        stroke={color}
        strokeWidth={1.7}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  )
}
