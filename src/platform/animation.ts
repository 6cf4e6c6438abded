/** Whether the phone's own thread can run an animation of transform and opacity, without scripts. */
export const nativeDriver: boolean = true
