import { mix, readColour, writeColour } from '@/ui/mix-colours'

export const MEDICATION_WHITE = '#F7F8F5'
export const MEDICATION_WHITE_TINT = '#F1F0EB'
export const UNTAKEN_MEDICATION_COLOR = '#EFE9DD'
export const UNTAKEN_MEDICATION_OUTLINE = 'rgba(34,49,43,0.13)'
export const LIGHT_TAKEN_MEDICATION_OUTLINE = 'rgba(34,49,43,0.14)'

/** In the order in which a person chooses from them; the first is a new plan's. */
export const MED_COLORS = [
  { key: 'mint', value: '#8DB39A', label: '鼠尾草' },
  { key: 'sprout', value: '#B6C99F', label: '茶绿' },
  { key: 'olive', value: '#BDB079', label: '橄榄' },
  { key: 'amber', value: '#D9A04A', label: '琥珀' },
  { key: 'sand', value: '#E5C99A', label: '米沙' },
  { key: 'coral', value: '#E69076', label: '珊瑚' },
  { key: 'rose', value: '#D27A8E', label: '玫粉' },
  { key: 'lilac', value: '#C8B0DC', label: '丁香' },
  { key: 'violet', value: '#A99AC9', label: '紫罗' },
  { key: 'sky', value: '#7FA8C0', label: '青蓝' },
  { key: 'slate', value: '#9CADB7', label: '石青' },
  { key: 'clay', value: '#B89380', label: '陶土' },
  { key: 'white', value: MEDICATION_WHITE, label: '素白' },
] as const

const earlierKeys: Readonly<Record<string, string>> = { sageMid: 'mint', porcelain: 'white' }
const drawnAsTheyAre = ['mint', 'sprout', 'white']

/** Plans of earlier versions keep their keys; they are only read in today's way. */
export function resolveMedicationColorKey(key: string) {
  return earlierKeys[key] ?? key
}

/** The colour that a plan is drawn in. */
export function colorKeyToValue(storedKey: string) {
  const key = resolveMedicationColorKey(storedKey)
  const { value } = MED_COLORS.find((colour) => colour.key === key) ?? MED_COLORS[0]
  return drawnAsTheyAre.includes(key) ? value : vivid(value)
}

export function isMedicationWhite(colour: string) {
  return colour.trim().toUpperCase() === MEDICATION_WHITE
}

/** The ground of a dose that was taken. */
export function tint(colour: string) {
  return isMedicationWhite(colour) ? MEDICATION_WHITE_TINT : mix(colour, '#FFFFFF', 0.86)
}

/** Text on that ground. */
export function darkText(colour: string) {
  return isMedicationWhite(colour) ? '#5A6964' : mix(colour, '#22312B', 0.4)
}

/** The same hue, with at least half its saturation and at most 86 % of its brightness. */
export function vivid(colour: string) {
  const channels = readColour(colour)
  const most = Math.max(...channels)
  const range = most - Math.min(...channels)
  const brightness = Math.min(most, 0.86 * 255)
  const saturation = Math.max(most && range / most, 0.5)
  // How far each channel lies from the brightest to the darkest makes the hue; a grey counts as a red.
  const places = range > 0 ? channels.map((channel) => (most - channel) / range) : [0, 1, 1]
  return writeColour(places.map((place) => brightness * (1 - saturation * place)))
}

export interface MedicationPillVisualState {
  bodyColor: string
  outlineColor: string | null
  shadowColor: string
  showGlossHighlight: boolean
  useExternalShadow: boolean
}

/** How a pill of this colour is drawn before and after it was taken. */
export function medicationPillVisualState(
  bodyColor: string,
  isTaken: boolean,
): MedicationPillVisualState {
  if (!isTaken)
    return {
      bodyColor: UNTAKEN_MEDICATION_COLOR,
      outlineColor: UNTAKEN_MEDICATION_OUTLINE,
      shadowColor: '#000000',
      showGlossHighlight: true,
      useExternalShadow: false,
    }
  const isWhite = isMedicationWhite(bodyColor)
  return {
    bodyColor,
    outlineColor: isWhite ? LIGHT_TAKEN_MEDICATION_OUTLINE : null,
    shadowColor: isWhite ? '#22312B' : bodyColor,
    showGlossHighlight: !isWhite,
    useExternalShadow: isWhite,
  }
}
