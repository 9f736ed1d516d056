const ignored = new WeakSet<object>()

/** Takes the error of an `import()` that nobody waits for: the user is not told, and the app does not reload. */
export const ignoreLoadFailure = (error: unknown) => void ignored.add(Object(error))

export const isIgnoredLoadFailure = (error: object) => ignored.has(error)
