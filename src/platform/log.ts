/**
 * An error as text for the log. The console keeps what it is given, even while nobody looks at it, and an error object
 * holds on to the functions on its stack: logged as it is, it would keep a closed page in memory.
 */
export function describeError(error: unknown): unknown {
  if (!(error instanceof Error)) return error
  const { message, stack = '' } = error
  return stack.includes(message) && stack ? stack : `${error}\n${stack}` // only Chromium's stack has the message
}
