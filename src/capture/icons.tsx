import Svg, { Path } from 'react-native-svg'

const shapes = {
  picture:
    'M6.5 4.5h11a2 2 0 0 1 2 2v11a2 2 0 0 1-2 2h-11a2 2 0 0 1-2-2v-11a2 2 0 0 1 2-2ZM8.8 10.1a1.1 1.1 0 1 0 0-2.2 1.1 1.1 0 0 0 0 2.2ZM5 16.5l4-4 3.2 3.2 2.6-2.6 4.4 4.2',
  check: 'M5 12.5 9.8 17 19 7.5',
  page: 'M6.5 3.5H14l4 4v13H6.5ZM9.5 11.5h5M9.5 15h5',
  house: 'M4.5 11.2 12 4.8l7.5 6.4M6.7 9.5v9.7h10.6V9.5M10.2 19v-4.8h3.6V19',
  sparkle:
    'M10.5 6c.7 4 2.2 5.5 6.2 6.2-4 .7-5.5 2.2-6.2 6.2-.7-4-2.2-5.5-6.2-6.2C8.3 11.5 9.8 10 10.5 6ZM18 4v4M16 6h4',
  backToShield:
    'M3.5 12h6M3.5 12 6 9.5M3.5 12 6 14.5M9 7.3l5.5-2.5L20 7.3v4.4c0 3.6-2.3 6.2-5.5 7.5-2-.8-3.6-2.2-4.6-4',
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
