import type { ReactNode } from 'react'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { C } from '@/ui/tokens'

export interface IconProps {
  color: string
}

/** Drawn on 32 units: filled shapes in the colour of the theme, with details in white. */
function Icon({ children }: { children: ReactNode }) {
  return (
    <Svg width={32} height={32} viewBox="0 0 32 32" fill="none">
      {children}
    </Svg>
  )
}

const DROP = 'M16 4c4.6 5.4 8 9.6 8 14a8 8 0 0 1-16 0c0-4.4 3.4-8.6 8-14Z'
const FLAME =
  'M16.6 3.5c.8 4.4 7.4 7.6 7.4 15A8 8 0 0 1 8 18.6c0-3.6 1.9-5.6 3.4-7.6.3 1.7 1 2.7 2.1 3.3-.2-4.2.7-7.8 3.1-10.8Z'

export function IconActivity({ color }: IconProps) {
  return (
    <Icon>
      <Path d={DROP} fill={color} />
    </Icon>
  )
}

export function IconKidney({ color }: IconProps) {
  return (
    <Icon>
      <Path
        d="M19.5 4.5c5 0 8 5 8 11.5s-3 11.5-8 11.5c-4.5 0-6.5-3.2-5.3-6.3.8-2 2.3-3 2.3-5.2s-1.5-3.2-2.3-5.2c-1.2-3.1.8-6.3 5.3-6.3Z"
        fill={color}
      />
      <Path
        d="M15.8 16H9.5c-2.5 0-4 1.5-4 4v6"
        stroke={color}
        strokeWidth={2.2}
        strokeLinecap="round"
      />
    </Icon>
  )
}

export function IconBlood({ color }: IconProps) {
  return (
    <Icon>
      <Circle cx={12} cy={11.5} r={6.5} fill={color} />
      <Circle cx={22.5} cy={16} r={5} fill={color} opacity={0.7} />
      <Circle cx={13.5} cy={23.5} r={4} fill={color} opacity={0.5} />
    </Icon>
  )
}

export function IconInflammation({ color }: IconProps) {
  return (
    <Icon>
      <Path d={FLAME} fill={color} />
      <Circle cx={16} cy={20} r={3.2} fill={C.paper} opacity={0.75} />
    </Icon>
  )
}

export function IconSafety({ color }: IconProps) {
  return (
    <Icon>
      <Path d="M16 4 26 7.5V15c0 6.5-4.2 10.8-10 13-5.8-2.2-10-6.5-10-13V7.5L16 4Z" fill={color} />
      <Path
        d="m11.5 16 3.2 3.2 6-6.4"
        stroke={C.paper}
        strokeWidth={2.4}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Icon>
  )
}

export function IconPregnancy({ color }: IconProps) {
  return (
    <Icon>
      <Circle cx={14} cy={8} r={4} fill={color} />
      <Path
        d="M14 13.5c3 0 4.4 1.7 5 3.9 2.7.6 4 2.5 4 4.8 0 3-2.3 5.3-5.6 5.3H11c-2.2 0-3.5-1.5-3.5-3.8V19c0-3.3 2.6-5.5 6.5-5.5Z"
        fill={color}
      />
    </Icon>
  )
}

export function IconBiochem({ color }: IconProps) {
  return (
    <Icon>
      <Path
        d="M12 4.5h8M13.5 5v8L7 24.2c-.9 1.6.2 3.3 2 3.3h14c1.8 0 2.9-1.7 2-3.3L18.5 13V5"
        stroke={color}
        strokeWidth={2.2}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <Path d="M11.4 19h9.2l3 5.3c.3.6 0 1.2-.7 1.2H9.1c-.7 0-1-.6-.7-1.2l3-5.3Z" fill={color} />
    </Icon>
  )
}

export function IconThyroid({ color }: IconProps) {
  return (
    <Icon>
      <Path d="M14.5 18c0 5-1.5 8.5-4.5 8.5S5 23 5 17.5 7 6 9.5 6s5 5.5 5 12Z" fill={color} />
      <Path d="M17.5 18c0 5 1.5 8.5 4.5 8.5s5-3.5 5-9S25 6 22.5 6s-5 5.5-5 12Z" fill={color} />
      <Rect x={12} y={16.5} width={8} height={4.5} rx={1.5} fill={color} />
    </Icon>
  )
}

export function IconAutoAntibody({ color }: IconProps) {
  return (
    <Icon>
      <Circle cx={16} cy={16} r={11} stroke={color} strokeWidth={2.2} />
      <Path
        d="M8.5 11c5 1 10 5 13 12M23.5 11c-5 1-10 5-13 12"
        stroke={color}
        strokeWidth={2.2}
        strokeLinecap="round"
      />
    </Icon>
  )
}

export function IconOtherLab({ color }: IconProps) {
  return (
    <Icon>
      <Circle cx={7.5} cy={16} r={3.5} fill={color} />
      <Circle cx={16} cy={16} r={3.5} fill={color} />
      <Circle cx={24.5} cy={16} r={3.5} fill={color} />
    </Icon>
  )
}

export function IconUrine({ color }: IconProps) {
  return (
    <Icon>
      <Path d={DROP} fill={color} />
      <Path
        d="M12 18.5c0 2.4 1.6 4 3.8 4.2"
        stroke={C.paper}
        strokeWidth={2}
        strokeLinecap="round"
      />
    </Icon>
  )
}

export function IconUrineProtein({ color }: IconProps) {
  return (
    <Icon>
      <Rect x={6.5} y={4.5} width={19} height={23} rx={3.5} fill={color} />
      <Path
        d="M11 11h10M11 15.5h10M11 20h4.5"
        stroke={C.paper}
        strokeWidth={2}
        strokeLinecap="round"
      />
      <Circle cx={20.5} cy={21.5} r={2} fill={C.paper} />
    </Icon>
  )
}
