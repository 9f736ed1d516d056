import { host } from './host'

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

/** Hands a file to the browser's downloads. */
export function downloadFile(file: Blob, name: string) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000) // the browser may still be reading
}

/** Opens a file in the system's viewer. Where there is none, it is saved as a download and the result is false. */
export async function openDocument(file: File): Promise<boolean> {
  try {
    await host().openDocument!(file)
    return true
  } catch {
    downloadFile(file, file.name)
    return false
  }
}
