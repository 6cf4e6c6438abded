import { DateTimePickerAndroid } from '@react-native-community/datetimepicker'
import type { DateDialog } from '@/platform/date-dialog.types'

const noonOf = (day: string) => new Date(`${day}T12:00:00`)

const dayOf = (date: Date) =>
  new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 10)

export const dateDialog: DateDialog = {
  pickDay: (shown, latest) =>
    new Promise((resolve, reject) => {
      DateTimePickerAndroid.open({
        value: noonOf(shown),
        // Without one, days before 1970 jump to that year.
        minimumDate: noonOf('1900-01-01'),
        maximumDate: noonOf(latest),
        onValueChange: (_, date) => resolve(dayOf(date)),
        onDismiss: () => resolve(null),
        onError: reject,
      })
    }),
}
