import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network'
import type { Network } from '@/platform/network.types'

// Whether the internet can be reached, the system only guesses: it says no behind some VPNs, and wherever the
// address that it tests with is blocked.
const isUp = ({ isConnected }: NetworkState) => isConnected !== false

export const network: Network = {
  isOnline: async () => isUp(await getNetworkStateAsync()),
  subscribe(listener) {
    let before: string | undefined
    const subscription = addNetworkStateListener((state) => {
      // Android tells of the same network again whenever the strength of its signal changes.
      const now = JSON.stringify(state)
      if (now !== before) listener(isUp(state))
      before = now
    })
    return () => subscription.remove()
  },
}
