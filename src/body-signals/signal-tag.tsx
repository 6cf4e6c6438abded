import { StyleSheet } from 'react-native'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/** What kind of signal stands before it. */
export function SignalTag({ children }: { children: string }) {
  return <Text style={styles.tag}>{children}</Text>
}

const styles = StyleSheet.create({
  tag: {
    ...T.micro,
    flexShrink: 0,
    overflow: 'hidden',
    paddingHorizontal: 7,
    paddingVertical: 3,
    borderRadius: L.radius.chip,
    backgroundColor: C.sageMist,
    color: C.sageDeep,
  },
})
