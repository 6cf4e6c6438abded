import { ScrollView } from 'react-native'

export default function Widgets() {
  return <ScrollView />
}
