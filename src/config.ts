/** Every build setting of the app, from the environment of `npm run build` (see README). */
const env = import.meta.env

/** Origin of the service; without one the app speaks to the server that it came from. */
export const serviceOrigin = (env.VITE_SERVICE_ORIGIN || globalThis.location?.origin || '').replace(
  /\/+$/,
  '',
)
export const apiBaseUrl = serviceOrigin + '/chat'
export const clientAppVersion = '2.2.7'
