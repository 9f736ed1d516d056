import { asker } from '@/shell/dialogs'

const camera = asker<void, File | undefined>(undefined)
/** Opens the app's camera; undefined when the user closes it. */
export const askPhoto = camera.ask
/** The pending photo request, which `CameraView` resolves. */
export const cameraRequest = camera.open
