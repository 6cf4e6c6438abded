/** What each row of a long list stands in; the phone's own view will do. */
export { View as ListCell } from 'react-native'
