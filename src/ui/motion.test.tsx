// @vitest-environment jsdom
import { render } from '@testing-library/react'
// @ts-expect-error The lists of a browser wait for this; the phone's toolkit no longer has it.
import { InteractionManager } from 'react-native'
import { expect, test, vi } from 'vitest'
import { BrandSpinner } from '@/ui/brand-spinner'

// The toolkit skips every animation under test unless it takes the run for an ordinary one.
vi.hoisted(() => void vi.stubEnv('NODE_ENV', 'development'))

test('lists go on showing further rows while something turns without end', async () => {
  render(<BrandSpinner />)
  const goOn = vi.fn()
  InteractionManager.runAfterInteractions(goOn)
  await vi.waitFor(() => expect(goOn).toHaveBeenCalled())
})
