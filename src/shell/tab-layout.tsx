import { Tabs, usePathname, useRouter } from 'expo-router'
import type { BottomTabBarButtonProps } from 'expo-router/js-tabs'
import { useEffect } from 'react'
import { type ColorValue, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { hasRepairCard, useLabHistoryRepair } from '@/reports/repair-state'
import { frameScreen } from '@/shell/screen-frame'
import { IconMe, IconMetrics, IconTimeline, IconToday, IconUpload } from '@/shell/tab-icons'
import { t } from '@/ui/locale'
import { triggerTabNavigationHaptic } from '@/ui/screen-haptics'
import { allowSecondPress } from '@/ui/second-press'
import { getTabBarMetrics } from '@/ui/tab-bar'
import { TabIconMotion } from '@/ui/tab-icon-motion'
import { TabSceneTop } from '@/ui/tab-scene'
import { Text } from '@/ui/text'
import { C } from '@/ui/tokens'

const tabs = [
  { name: 'today', Icon: IconToday, readsReports: false },
  { name: 'timeline', Icon: IconTimeline, readsReports: false },
  { name: 'metrics', Icon: IconMetrics, readsReports: true },
  { name: 'upload', Icon: IconUpload, readsReports: true },
  { name: 'me', Icon: IconMe, readsReports: false },
] as const

/** The five tabs. Those that read lab reports rest while a repair rewrites the reports. */
export function TabLayout() {
  const router = useRouter()
  const pathname = usePathname()
  const repair = useLabHistoryRepair()
  const { isBlocking } = repair
  const { fontScale } = useWindowDimensions()
  // The card grows with its type, and must cover none of a tab's buttons.
  const top = hasRepairCard(repair) ? 72 * Math.max(1, fontScale) : 0
  const bar = getTabBarMetrics(useSafeAreaInsets().bottom)
  const isOnRestingTab = isBlocking && (pathname === '/metrics' || pathname === '/upload')

  useEffect(() => {
    if (isOnRestingTab) router.replace('/(tabs)/today')
  }, [isOnRestingTab, router])

  return (
    <TabSceneTop value={top}>
      <Tabs
        backBehavior="history"
        screenLayout={frameScreen}
        screenOptions={{
          lazy: false,
          headerShown: false,
          sceneStyle: { backgroundColor: C.cream, paddingTop: top },
          tabBarPosition: 'bottom',
          tabBarLabelPosition: 'below-icon',
          tabBarActiveTintColor: C.sage,
          tabBarInactiveTintColor: C.inkMute,
          tabBarStyle: {
            ...bar,
            paddingHorizontal: 0,
            backgroundColor: 'rgba(251, 248, 242, 0.97)',
            borderTopColor: C.line,
            borderBottomWidth: 0,
          },
          tabBarItemStyle: { paddingTop: 3 },
          tabBarLabel: TabLabel,
          tabBarIconStyle: { height: 23, marginTop: 1 },
        }}
      >
        <Tabs.Screen name="index" options={{ href: null }} />
        {tabs.map(({ name, Icon, readsReports }, index) => {
          const rests = readsReports && isBlocking
          const title = t(`tabs.${name}`)
          const place = `${title}, ${index + 1} / ${tabs.length}`
          return (
            <Tabs.Screen
              key={name}
              name={name}
              options={{
                title,
                tabBarAccessibilityLabel: rests ? `${place}，整理检验记录期间暂不可用` : place,
                tabBarIcon: ({ color, focused }) => (
                  <TabIconMotion active={focused && !rests}>
                    <Icon color={String(color)} />
                  </TabIconMotion>
                ),
                ...(rests && restingTab),
              }}
              listeners={{
                tabPress(event) {
                  if (rests) return event.preventDefault()
                  allowSecondPress()
                  triggerTabNavigationHaptic()
                },
              }}
            />
          )
        })}
        <Tabs.Screen name="summary" options={{ href: null }} />
      </Tabs>
    </TabSceneTop>
  )
}

/** Grows as far as the bar has room for it. */
const TabLabel = ({ color, children }: { color: ColorValue; children: string }) => (
  <Text maxFontSizeMultiplier={1.6} style={[styles.label, { color }]}>
    {children}
  </Text>
)

const restingTab = {
  tabBarActiveTintColor: C.disabledText,
  tabBarInactiveTintColor: C.disabledText,
  tabBarItemStyle: { paddingTop: 3, opacity: 0.62 },
  tabBarButton: ({ children, style, ...props }: BottomTabBarButtonProps) => (
    <View role="tab" aria-label={props['aria-label']} aria-disabled style={style}>
      {children}
    </View>
  ),
}

const styles = StyleSheet.create({
  label: { flexShrink: 0, fontSize: 10.5, lineHeight: 13, fontWeight: '500' },
})
