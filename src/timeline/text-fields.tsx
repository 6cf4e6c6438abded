import { SheetField } from '@/ui/sheet-field'

export interface TextFieldOf<Name extends string> {
  name: Name
  label: string
  placeholder: string
  isRequired?: boolean
}

interface TextFieldsProps<Name extends string> {
  fields: readonly TextFieldOf<Name>[]
  values: Readonly<Record<Name, string>>
  onChange: (changes: Partial<Record<Name, string>>) => void
  /** For texts of several lines: the least height of their fields. */
  minHeight?: number
}

/** The texts of a form, one below the other. */
export const TextFields = <Name extends string>({
  fields,
  values,
  onChange,
  minHeight,
}: TextFieldsProps<Name>) =>
  fields.map(({ name, ...field }) => (
    <SheetField
      key={name}
      {...field}
      multiline={minHeight !== undefined}
      value={values[name]}
      onChangeText={(text) => onChange({ [name]: text } as Partial<Record<Name, string>>)}
      style={minHeight !== undefined && { minHeight }}
    />
  ))
