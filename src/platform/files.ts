/** Opens the system's file picker; an empty list when the user cancels. */
export function pickFiles({ accept = '', multiple = false, capture = false } = {}): Promise<File[]> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = accept
  input.multiple = multiple
  input.hidden = true
  if (capture) input.setAttribute('capture', 'environment')
  document.body.append(input) // some web views ignore an input that is not in the document
  return new Promise(resolve => {
    const end = () => {
      resolve([...(input.files ?? [])])
      input.remove()
    }
    input.addEventListener('change', end)
    input.addEventListener('cancel', end)
    input.click()
  })
}
