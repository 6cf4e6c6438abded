import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import Svg, { Circle, Line } from 'react-native-svg'
import type { MedicationShape } from '@/medications/medication'
import {
  medicationPillVisualState,
  type MedicationPillVisualState,
} from '@/medications/medication-colours'
import { L } from '@/ui/tokens'

const FALLBACK_COLOURS = ['#A8D4B9', '#D9A04A', '#7FA8C0'] as const

/** For a medicine without a colour of its own. */
export function getMedColor(index: number) {
  return FALLBACK_COLOURS[index % FALLBACK_COLOURS.length]!
}

interface PillVisualProps {
  color?: string
  size?: number
  shape?: MedicationShape
  isTaken?: boolean
  /** Only tablets can be shown halved. */
  half?: boolean
}

interface Look extends MedicationPillVisualState {
  isTaken: boolean
}

/** A small picture of one pill or syringe. */
export function PillVisual({
  color = FALLBACK_COLOURS[0],
  size = 36,
  shape = 'capsule',
  isTaken = true,
  half = false,
}: PillVisualProps) {
  const look = { ...medicationPillVisualState(color, isTaken), isTaken }
  if (shape === 'syringe') return <Syringe look={look} size={size} />
  if (shape !== 'round' && shape !== 'oblong') return <Capsule look={look} size={size} />

  const width = shape === 'round' ? 0.78 * size : size
  const height = shape === 'round' ? width : 0.6 * size
  const radius = shape === 'round' ? width / 2 : 0.45 * height
  const Tablet = shape === 'round' ? RoundTablet : OblongTablet
  const tablet = <Tablet look={look} width={width} height={height} />
  if (!half) return tablet
  return (
    <TabletHalfClip width={width} height={height} radius={radius}>
      {tablet}
    </TabletHalfClip>
  )
}

/** Thin layers laid over a shape, in their order. */
function Layers({ of: layers }: { of: readonly (ViewStyle | false)[] }) {
  return layers.map((layer, index) => layer && <View key={index} style={[styles.layer, layer]} />)
}

function bodyStyle(look: Look, untakenShadow = 0.06): ViewStyle {
  return {
    overflow: 'hidden',
    borderWidth: borderWidth(look),
    borderColor: look.outlineColor ?? 'transparent',
    backgroundColor: look.bodyColor,
    boxShadow: `0 2px 4px ${withOpacity(look.shadowColor, look.isTaken ? 0.25 : untakenShadow)}`,
  }
}

const borderWidth = (look: Look) => (look.outlineColor ? StyleSheet.hairlineWidth : 0)
const withoutShadow = (look: Look) => look.useExternalShadow && { boxShadow: 'none' }

function withOpacity(colour: string, opacity: number) {
  return (
    colour +
    Math.round(opacity * 255)
      .toString(16)
      .padStart(2, '0')
  )
}

interface TabletProps {
  look: Look
  width: number
  height: number
}

function RoundTablet({ look, width: size }: TabletProps) {
  if (look.useExternalShadow) return <WhiteRoundTablet look={look} size={size} />
  return (
    <View style={[bodyStyle(look), { width: size, height: size, borderRadius: size / 2 }]}>
      <Layers
        of={[
          { ...atTop, height: 0.45 * size, backgroundColor: 'rgba(255,255,255,0.15)' },
          {
            ...score,
            top: 0.15 * size,
            bottom: 0.15 * size,
            left: 0.5 * size - 0.5,
          },
          look.showGlossHighlight && {
            ...gloss,
            top: 0.12 * size,
            left: 0.22 * size,
            width: 0.38 * size,
            height: 0.14 * size,
          },
          { ...atBottom, height: 2, backgroundColor: 'rgba(0,0,0,0.10)' },
          { ...atTop, height: 1, backgroundColor: 'rgba(255,255,255,0.35)' },
        ]}
      />
    </View>
  )
}

/** On a light ground only its outline shows, which must be even all around: a border isn't. */
function WhiteRoundTablet({ look, size }: { look: Look; size: number }) {
  const stroke = borderWidth(look)
  return (
    <Svg width={size} height={size}>
      <Circle
        cx={size / 2}
        cy={size / 2}
        r={(size - stroke) / 2}
        fill={look.bodyColor}
        stroke={look.outlineColor!}
        strokeWidth={stroke}
      />
      <Line
        x1={size / 2}
        x2={size / 2}
        y1={0.15 * size}
        y2={0.85 * size}
        stroke="rgba(34,49,43,0.12)"
        strokeWidth={1}
      />
    </Svg>
  )
}

function OblongTablet({ look, width, height }: TabletProps) {
  const inset = 0.18 * height
  const radius = 0.45 * height
  return (
    <View style={[bodyStyle(look), withoutShadow(look), { width, height, borderRadius: radius }]}>
      <Layers
        of={[
          {
            ...atTop,
            height: 0.3 * height,
            borderRadius: radius,
            backgroundColor: 'rgba(255,255,255,0.15)',
          },
          { ...atBottom, height: 0.25 * height, backgroundColor: 'rgba(0,0,0,0.07)' },
          { ...score, top: inset, bottom: inset, left: 0.5 * width - 0.5 },
          look.showGlossHighlight && {
            ...gloss,
            top: 0.15 * height,
            left: 0.15 * width,
            width: 0.4 * width,
            height: inset,
          },
          { ...atTop, height: 1, backgroundColor: 'rgba(255,255,255,0.30)' },
          { ...atBottom, height: 1.5, backgroundColor: 'rgba(0,0,0,0.10)' },
        ]}
      />
    </View>
  )
}

interface TabletHalfClipProps {
  width: number
  height: number
  radius: number
  children: ReactNode
}

/** The left half of a tablet, shaded where it was cut. */
function TabletHalfClip({ width, height, radius, children }: TabletHalfClipProps) {
  return (
    <View
      style={{
        width: width / 2,
        height,
        overflow: 'hidden',
        borderTopLeftRadius: radius,
        borderBottomLeftRadius: radius,
      }}
    >
      {children}
      <Layers
        of={[
          {
            ...fullHeight,
            right: 0,
            width: Math.max(3, 0.08 * width),
            backgroundColor: 'rgba(34,49,43,0.07)',
          },
          {
            ...fullHeight,
            right: 1,
            width: Math.max(7, 0.18 * width),
            backgroundColor: 'rgba(34,49,43,0.035)',
          },
          {
            top: 1,
            right: 0,
            bottom: 1,
            width: StyleSheet.hairlineWidth,
            backgroundColor: 'rgba(255,255,255,0.16)',
          },
        ]}
      />
    </View>
  )
}

function Capsule({ look, size }: { look: Look; size: number }) {
  const { isTaken, bodyColor, showGlossHighlight } = look
  const half = { flex: 1, backgroundColor: bodyColor }
  const shade = { ...atBottom, height: 2, backgroundColor: 'rgba(0,0,0,0.08)' } as const
  const shine = { top: 3, height: 3, borderRadius: 2 }
  return (
    <View
      style={[
        bodyStyle(look, 0.05),
        withoutShadow(look),
        { flexDirection: 'row', width: size, height: 0.5 * size, borderRadius: 0.25 * size },
      ]}
    >
      <View style={[half, !isTaken && { backgroundColor: '#E5DECE' }]}>
        <Layers
          of={[
            showGlossHighlight && {
              ...shine,
              left: 6,
              right: '40%',
              backgroundColor: 'rgba(255,255,255,0.55)',
            },
            shade,
          ]}
        />
      </View>
      <View style={[half, isTaken ? { opacity: 0.92 } : { backgroundColor: '#EBE3D2' }]}>
        <Layers
          of={[
            {
              ...fullHeight,
              left: 0,
              width: 1,
              backgroundColor: isTaken ? withOpacity(bodyColor, 0.5) : 'rgba(0,0,0,0.04)',
            },
            showGlossHighlight && {
              ...shine,
              left: '15%',
              right: 4,
              backgroundColor: 'rgba(255,255,255,0.65)',
            },
            shade,
          ]}
        />
      </View>
    </View>
  )
}

function Syringe({ look, size }: { look: Look; size: number }) {
  const { isTaken, bodyColor } = look
  const width = 0.56 * size
  const height = 0.96 * size
  const barrelTop = 0.16 * width
  const barrelBottom = 0.28 * width
  return (
    <View style={{ alignItems: 'center', width, height }}>
      <View
        style={{
          width: 0.46 * width,
          height: 0.14 * height,
          borderTopLeftRadius: 2,
          borderTopRightRadius: 2,
          backgroundColor: isTaken ? '#C7D0CB' : '#DED7CA',
        }}
      />
      <View
        style={{
          width: 0.62 * width,
          height: 0.08 * height,
          opacity: isTaken ? 0.85 : 1,
          backgroundColor: bodyColor,
        }}
      />
      <View
        style={[
          bodyStyle(look),
          {
            width,
            height: 0.78 * height,
            borderTopLeftRadius: barrelTop,
            borderTopRightRadius: barrelTop,
            borderBottomLeftRadius: barrelBottom,
            borderBottomRightRadius: barrelBottom,
          },
        ]}
      >
        <Layers
          of={[
            look.showGlossHighlight && {
              top: '16%',
              left: '16%',
              width: '24%',
              height: '34%',
              borderRadius: L.radius.pill,
              backgroundColor: 'rgba(255,255,255,0.5)',
            },
            { ...fullHeight, right: 0, width: 2, backgroundColor: 'rgba(0,0,0,0.08)' },
            { ...fullHeight, left: 1, width: 1, backgroundColor: 'rgba(255,255,255,0.35)' },
          ]}
        />
      </View>
    </View>
  )
}

const atTop = { top: 0, left: 0, right: 0 } as const
const atBottom = { bottom: 0, left: 0, right: 0 } as const
const fullHeight = { top: 0, bottom: 0 } as const
const score = { width: 1, backgroundColor: 'rgba(0,0,0,0.12)' } as const
const gloss = { borderRadius: L.radius.pill, backgroundColor: 'rgba(255,255,255,0.45)' } as const

const styles = StyleSheet.create({ layer: { position: 'absolute' } })
