import Svg, { Path } from 'react-native-svg'
import { C } from '@/ui/tokens'

interface TrendFavoriteStarProps {
  selected: boolean
  size?: number
  color?: string
}

export function TrendFavoriteStar({
  selected,
  size = 15,
  color = selected ? C.amber : C.inkGhost,
}: TrendFavoriteStarProps) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24">
      <Path
        d="M12 2.8l2.82 5.9 6.48.86-4.74 4.5 1.18 6.44L12 17.38 6.26 20.5l1.18-6.44-4.74-4.5 6.48-.86z"
        fill={selected ? color : 'none'}
        stroke={color}
        strokeWidth={1.7}
        strokeLinejoin="round"
      />
    </Svg>
  )
}
