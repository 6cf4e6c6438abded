import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Line, Text as SvgText } from 'react-native-svg'
import { CHART_WIDTH, findYearTicks, MARGIN, type TimeDomain } from '@/trends/tracks/time-scale'
import { useMeasuredWidth } from '@/ui/measured-width'
import { C } from '@/ui/tokens'

const HEIGHT = 20
const LINE = 4

/** The years under a line chart of the same time span. */
export function YearAxis({ domain }: { domain: TimeDomain }) {
  const { width, onLayout } = useMeasuredWidth(CHART_WIDTH)
  return (
    <View onLayout={onLayout} style={styles.axis}>
      <Svg width={width} height={HEIGHT} aria-hidden>
        <Line x1={MARGIN.left} x2={width - MARGIN.right} y1={LINE} y2={LINE} stroke={C.line} />
        {findYearTicks(domain, width).map(({ year, x, isLabelled }) => (
          <Fragment key={year}>
            <Line x1={x} x2={x} y1={LINE} y2={LINE + 3} stroke={C.line} />
            {isLabelled && (
              <SvgText x={x} y={17} {...YEAR_TEXT}>
                {year}
              </SvgText>
            )}
          </Fragment>
        ))}
      </Svg>
    </View>
  )
}

const styles = StyleSheet.create({
  // On the base of the chart, whose drawing ends below it. There a finger still means the chart.
  axis: { height: HEIGHT, marginTop: -MARGIN.bottom - LINE, pointerEvents: 'none' },
})

const YEAR_TEXT = {
  fontFamily: 'HankenGrotesk_500Medium',
  fontSize: 9.5,
  fill: C.inkMute,
  textAnchor: 'middle',
} as const
