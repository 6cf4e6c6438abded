import { Pressable, StyleSheet, View } from 'react-native'
import { t, type TextKey } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'

export type TrendScope = 'days14' | 'month' | 'year'

const SCOPES: readonly [TrendScope, TextKey][] = [
  ['days14', 'timeline.scope14Days'],
  ['month', 'timeline.scopeMonth'],
  ['year', 'timeline.scopeYear'],
]

interface ScopeControlProps {
  value: TrendScope
  onChange: (scope: TrendScope) => void
}

/** How far back a chart looks. */
export function ScopeControl({ value, onChange }: ScopeControlProps) {
  return (
    <View style={styles.scopes}>
      {SCOPES.map(([scope, label]) => (
        <Pressable
          key={scope}
          role="button"
          aria-selected={scope === value}
          onPress={() => onChange(scope)}
          style={[styles.scope, scope === value && styles.chosen]}
        >
          <TouchSlop by={10} />
          <Text style={[styles.label, scope === value && styles.chosenLabel]}>
            {t<TextKey>(label)}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  scopes: {
    flexDirection: 'row',
    padding: 2,
    borderRadius: L.radius.pill,
    backgroundColor: C.paperWarm,
  },
  scope: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: L.touchMin,
    minHeight: 26,
    paddingHorizontal: 10,
    borderRadius: L.radius.pill,
  },
  chosen: { backgroundColor: C.paper, boxShadow: '0 1px 4px rgba(34,49,43,0.08)' },
  label: { fontSize: 11.5, color: C.inkSoft },
  chosenLabel: { fontWeight: '600', color: C.ink },
})
