import { useLocalSearchParams } from 'expo-router'

type Params = Partial<Record<string, string>>

/** What every object knows, such as "constructor", would be found in any table that it is looked up in. */
const isNameOfNothing = (text: string) => text in {}

/** What the address of this screen says. Anybody can write a link: of a name that comes twice, the first counts. */
export function useRouteParams<Given extends Params>() {
  const texts = Object.entries(useLocalSearchParams()).map(([name, given]) => {
    const [text = ''] = [given].flat()
    return [name, isNameOfNothing(text) ? '' : text]
  })
  return Object.fromEntries(texts) as Given
}
