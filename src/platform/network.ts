import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network'
import type { Network } from '@/platform/network.types'

// Whether the internet can be reached, the system only guesses: it says no behind some VPNs, and wherever the
// address that it tests with is blocked.
const isUp = ({ isConnected }: NetworkState) => isConnected !== false

export const network: Network = {
  isOnline: async () => isUp(await getNetworkStateAsync()),
  subscribe(listener) {
    const subscription = addNetworkStateListener((state) => listener(isUp(state)))
    return () => subscription.remove()
  },
}
