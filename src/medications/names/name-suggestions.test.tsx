// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { TextInput, View } from 'react-native'
import { expect, test } from 'vitest'
import { MedicationNameAutocomplete } from '@/medications/names/medication-name-autocomplete'
import { useNameSuggestions } from '@/medications/names/use-name-suggestions'

function NameField() {
  const [name, setName] = useState('')
  const suggestions = useNameSuggestions()
  return (
    <View>
      <TextInput
        value={name}
        onChangeText={(typed) => {
          setName(typed)
          suggestions.show()
        }}
        onBlur={suggestions.onBlur}
      />
      <MedicationNameAutocomplete
        value={name}
        visible={suggestions.visible}
        onTouch={suggestions.onTouch}
        onSelect={setName}
      />
    </View>
  )
}

test('suggestions go with the field, unless it is left for one of them', () => {
  render(<NameField />)
  const field = screen.getByRole<HTMLInputElement>('textbox')
  const findSuggestion = () => screen.queryByRole('button', { name: '填入药物名称：羟氯喹' })
  fireEvent.change(field, { target: { value: '羟' } })
  expect(findSuggestion()).not.toBeNull()
  fireEvent.blur(field)
  expect(findSuggestion()).toBeNull()

  fireEvent.change(field, { target: { value: '羟氯' } })
  fireEvent.mouseDown(findSuggestion()!)
  fireEvent.blur(field)
  fireEvent.click(findSuggestion()!)
  expect(field.value).toBe('羟氯喹')
})
