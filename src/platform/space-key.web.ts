// In the browser the toolkit lets the space bar press buttons only, but people expect it to turn
// switches and tick boxes too.
const choices = '[role=switch], [role=checkbox], [role=radio]'

document.addEventListener('keydown', (event) => {
  const target = event.target
  if (event.key !== ' ' || event.repeat || !(target instanceof HTMLElement)) return
  if (!target.matches(choices) || target instanceof HTMLInputElement) return
  event.preventDefault()
  target.click()
})

export {}
