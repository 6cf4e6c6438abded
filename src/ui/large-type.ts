import { useWindowDimensions } from 'react-native'

/** Whether the type is so large that what else stands side by side needs lines of its own. */
export const useLargeType = () => useWindowDimensions().fontScale > 1.5
