export const nativeDriver: boolean = false
