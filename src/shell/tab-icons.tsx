import type { ReactNode } from 'react'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { C } from '@/ui/tokens'

export interface TabIconProps {
  color: string
}

const round = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const

function Icon({ children }: { children: ReactNode }) {
  return (
    <Svg width={23} height={23} viewBox="0 0 24 24" fill="none">
      {children}
    </Svg>
  )
}

export function IconToday({ color }: TabIconProps) {
  return (
    <Icon>
      <Path
        d="M12 3C12 3 6 9.1 6 12.5a6 6 0 0 0 12 0C18 9.1 12 3 12 3Z"
        stroke={color}
        strokeWidth={1.65}
        strokeLinejoin="round"
        fill={color === C.sage ? color : 'none'}
      />
    </Icon>
  )
}

export function IconTimeline({ color }: TabIconProps) {
  return (
    <Icon>
      <Circle cx={12} cy={12} r={8.5} stroke={color} strokeWidth={1.6} />
      <Circle cx={12} cy={4.6} r={0.5} fill={color} stroke={color} strokeWidth={0.7} />
      <Path d="M12 7.8V12L15 13.9" stroke={color} strokeWidth={1.6} {...round} />
    </Icon>
  )
}

export function IconMetrics({ color }: TabIconProps) {
  return (
    <Icon>
      <Path d="M4 16L8 11L11.5 14L15.5 7L20 13" stroke={color} strokeWidth={2} {...round} />
    </Icon>
  )
}

export function IconUpload({ color }: TabIconProps) {
  return (
    <Icon>
      <Rect
        x={4}
        y={5}
        width={16}
        height={14}
        rx={3}
        stroke={color}
        strokeWidth={1.65}
        fill={color === C.sage ? C.sageSoft : 'none'}
      />
      <Path d="M12 15V9M9.8 11.2L12 9l2.2 2.2" stroke={color} strokeWidth={1.65} {...round} />
    </Icon>
  )
}

export function IconMe({ color }: TabIconProps) {
  return (
    <Icon>
      <Circle
        cx={12}
        cy={9}
        r={3.5}
        stroke={color}
        strokeWidth={1.65}
        fill={color === C.sage ? C.sageSoft : 'none'}
      />
      <Path
        d="M5 20C5 16.7 8 14.5 12 14.5S19 16.7 19 20"
        stroke={color}
        strokeWidth={1.65}
        strokeLinecap="round"
      />
    </Icon>
  )
}
