import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network'
import type { Network } from '@/platform/network.types'

// A system that cannot tell whether the internet answers leaves the second mark out.
const isUp = ({ isConnected, isInternetReachable }: NetworkState) =>
  isConnected === true && isInternetReachable !== false

export const network: Network = {
  isOnline: async () => isUp(await getNetworkStateAsync()),
  subscribe(listener) {
    const subscription = addNetworkStateListener((state) => listener(isUp(state)))
    return () => subscription.remove()
  },
}
