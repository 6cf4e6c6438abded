import Svg, { Path } from 'react-native-svg'

/** A rising line, before the name of a trend. */
export function TrendMark({ color }: { color: string }) {
  return (
    <Svg
      aria-hidden
      width={14}
      height={14}
      viewBox="0 0 14 14"
      fill="none"
      style={{ flexShrink: 0 }}
    >
      <Path
        d="M1.5 10.5 5 6.8 7.6 9 12.5 3.5M9.2 3.5H12.5V6.8"
        stroke={color}
        strokeWidth={1.7}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  )
}
