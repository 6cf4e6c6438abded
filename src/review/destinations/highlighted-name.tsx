import { StyleSheet } from 'react-native'
import { Text } from '@/ui/text'
import { C } from '@/ui/tokens'
import { trendSearchMatchRanges } from '@/user-metrics/trend-search'

/** A name in which stands out what was searched. */
export function HighlightedName({ text, query }: { text: string; query: string }) {
  const pieces: { text: string; isMatch: boolean }[] = []
  let drawnTo = 0
  for (const { start, end } of trendSearchMatchRanges(text, query)) {
    // Two matches may share a character, such as "㎜" for "m".
    if (start > drawnTo) pieces.push({ text: text.slice(drawnTo, start), isMatch: false })
    pieces.push({ text: text.slice(Math.max(start, drawnTo), end), isMatch: true })
    drawnTo = end
  }
  pieces.push({ text: text.slice(drawnTo), isMatch: false })
  return (
    <Text>
      {pieces.map((piece, index) => (
        <Text key={index} style={piece.isMatch && styles.match}>
          {piece.text}
        </Text>
      ))}
    </Text>
  )
}

const styles = StyleSheet.create({
  match: { fontWeight: '700', color: C.sageDeep, backgroundColor: C.sageMist },
})
