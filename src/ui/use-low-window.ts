import { useWindowDimensions } from 'react-native'

const LOW = 500

/** Whether the window is as low as a phone held sideways, where a fixed head or foot leaves nothing of the page. */
export const useLowWindow = () => useWindowDimensions().height < LOW
