import { StyleSheet } from 'react-native'
import { Text } from '@/ui/text'
import { T } from '@/ui/tokens'

const CHINESE = /[\u4E00-\u9FFF]/

/** The latest result of a card. Words take less room than a number. */
export function ResultValueText({ value, color }: { value: string; color: string }) {
  const isWords = CHINESE.test(value)
  return (
    <Text
      numberOfLines={1}
      adjustsFontSizeToFit
      minimumFontScale={0.72}
      style={[
        isWords ? styles.words : styles.number,
        isWords && value.trim().length >= 3 && styles.long,
        { color },
      ]}
    >
      {value}
    </Text>
  )
}

const styles = StyleSheet.create({
  number: { ...T.monoLg, fontSize: 30, lineHeight: 32, textAlign: 'right' },
  words: { fontSize: 28, lineHeight: 36, fontWeight: '600', textAlign: 'right' },
  long: { fontSize: 26, lineHeight: 32 },
})
