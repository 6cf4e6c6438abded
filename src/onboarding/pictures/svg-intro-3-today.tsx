import { Circle, Ellipse, G, Path, Rect, type SvgProps } from 'react-native-svg'
import { Leaf, Tile, Word } from '@/onboarding/pictures/picture-parts'
import { C } from '@/ui/tokens'

/** The card of the day: medicines, feelings and a photo. */
export function SvgIntro3Today(props: SvgProps) {
  return (
    <Tile name="today" tint={C.sageSoft} {...props}>
      <Leaf x={250} y={-16} scale={1.25} opacity={0.22} />
      <Rect x={54} y={35.5} width={230} height={149} rx={18} fill={C.paper} />
      <Word name="question" x={72} y={65} color={C.ink} />

      <Word name="hydroxychloroquine" x={72} y={94} color={C.inkSoft} />
      {[220, 245].map((x) => (
        <G key={x} transform={`translate(${x} 82)`}>
          <Rect width={21} height={14} rx={7} fill={C.sageMid} />
          <Path d="M10.5 0V14" stroke="rgba(0,0,0,0.12)" />
          <Ellipse cx={6} cy={4.2} rx={2.8} ry={1.5} fill="rgba(255,255,255,0.45)" />
        </G>
      ))}
      <Word name="prednisone" x={72} y={122} color={C.inkSoft} />
      <G transform="translate(257.5 117.5)">
        <Circle r={8.5} fill={C.amber} />
        <Path d="M-8.5 0H8.5" stroke="rgba(0,0,0,0.12)" />
        <Ellipse cx={-2.6} cy={-4} rx={2.6} ry={1.4} fill="rgba(255,255,255,0.45)" />
      </G>

      <Rect
        x={72}
        y={144}
        width={68}
        height={24}
        rx={12}
        fill={C.paper}
        stroke="rgba(34,49,43,0.10)"
      />
      <Word name="well" x={106} y={160} color={C.inkSoft} end="middle" />
      <Rect x={148} y={144} width={58} height={24} rx={12} fill={C.sage} />
      <Word name="tired" x={177} y={160} color={C.paper} end="middle" />

      <Rect
        x={236}
        y={141}
        width={30}
        height={30}
        rx={9}
        fill="none"
        stroke={C.sageMid}
        strokeWidth={1.5}
        strokeDasharray="3 2"
      />
      <G stroke={C.sageDeep} strokeWidth={1.4} strokeLinejoin="round" fill="none">
        <Path d="M243.5 152.5h3.2l1.6-2.6h5.4l1.6 2.6h3.2v10.2h-15Z" />
        <Circle cx={251} cy={157.2} r={2.7} />
      </G>
    </Tile>
  )
}
