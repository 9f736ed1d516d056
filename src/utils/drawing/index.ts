/**
 * Every picture that the app makes goes through three steps: load its pictures (`loadPicture`), lay it out with a
 * pure function of its data and a `MeasureText`, and export the resulting `Drawing` (`exportDrawing`).
 */
export * from './export'
export * from './geometry'
export * from './paint'
export * from './pictures'
export * from './shapes'
export * from './text'
