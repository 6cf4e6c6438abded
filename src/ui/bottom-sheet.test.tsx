// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { Text } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { setReduceMotion } from '@/platform/reduce-motion.node'
import { BottomSheet } from '@/ui/bottom-sheet'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('x', () => {
  const { container } = render(
    <SafeAreaInsetsContext value={{ top: 24, right: 0, bottom: 16, left: 0 }}>
      <BottomSheet visible onClose={() => {}}>
        <Text>hello</Text>
      </BottomSheet>
    </SafeAreaInsetsContext>,
  )
  expect(screen.getByText('hello')).toBeTruthy()
})
