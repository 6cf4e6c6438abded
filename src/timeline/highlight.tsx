import { StyleSheet } from 'react-native'
import { Text } from '@/ui/text'
import { C } from '@/ui/tokens'

/** Whether a search finds the text: letter case doesn't matter, everything else does. */
export function textMatches(text: string | null | undefined, query: string | null | undefined) {
  return Boolean(text && query) && text!.toLowerCase().includes(query!.toLowerCase())
}

/** For use inside a text: marks where the search first found something. */
export function Highlight({ text, q }: { text: string; q?: string }) {
  const start = q ? text.toLowerCase().indexOf(q.toLowerCase()) : -1
  if (!q || start < 0) return text
  const end = start + q.length
  return (
    <>
      {text.slice(0, start)}
      <Text style={styles.match}>{text.slice(start, end)}</Text>
      {text.slice(end)}
    </>
  )
}

const styles = StyleSheet.create({
  match: { borderRadius: 3, color: C.sageDeep, backgroundColor: C.sageSoft },
})
