import { t } from '@/texts'

/** The wrapper of every reply. No code, 0 and "success" mean success; anything else, even "0", is an error. */
export interface Envelope<Data = unknown> {
  code?: number | string | null
  msg?: string
  data: Data
}

/** An error code in the envelope, an HTTP error status, or no response (status 0). */
export class ApiError extends Error {
  /** See `isSettled`. */
  isSettled = false
  /** See `isOutcomeUnknown`. */
  isOutcomeUnknown = false

  constructor(
    readonly status: number,
    readonly data: Envelope | undefined,
    message: string,
  ) {
    super(message)
  }
  /** The service's own code, such as 55002 for an empty tile balance. A gateway's reply has none. */
  get code() {
    return this.data?.code
  }
}

/** Marks an error about which the user need not be told. */
export const settled = (error: ApiError) => Object.assign(error, { isSettled: true })

/** Whether nothing more is to be shown: the user declined a question, or somebody else has signed in. */
export const isSettled = (error: unknown): boolean => error instanceof ApiError && error.isSettled

/** Whether a write has no answer of the service, which may have carried it out. */
export const isOutcomeUnknown = (error: unknown): boolean =>
  error instanceof ApiError && error.isOutcomeUnknown

/** Whether the login is missing or has expired. */
export const isLoginMissing = (error: unknown): boolean =>
  error instanceof ApiError && [error.status, Number(error.code)].includes(401)

/** Whether the service refused the request itself, as opposed to no answer or a missing login. */
export const isRefusal = (error: unknown): boolean =>
  error instanceof ApiError && error.code != null && !isLoginMissing(error)

/** The response, or undefined if the service refuses the request. */
export async function unlessRefused<Data>(request: Promise<Data>): Promise<Data | undefined> {
  try {
    return await request
  } catch (error) {
    if (!isRefusal(error)) throw error
  }
}

/** The service's own code of a failure, which it may send as text; NaN for a failure without one. */
export const failureCode = (error: unknown): number =>
  error instanceof ApiError ? Number(error.code ?? NaN) : NaN

/** Whether the service itself says that the record does not exist; a gateway's 404 says nothing about it. */
export const isMissing = (error: unknown): boolean =>
  error instanceof ApiError && error.status < 500 && failureCode(error) === 404

/** Whether the service lacks this route altogether. */
export const isEndpointMissing = (error: unknown): boolean =>
  error instanceof ApiError && [error.status, Number(error.code)].some(code => code === 404 || code === 405)

/** The message to show for a failure: the service's if it sent one. */
export function failureText(error: unknown, fallback: string): string {
  if (isOutcomeUnknown(error)) return t('errors.outcomeUnknown')
  return (error instanceof ApiError && error.data?.msg) || fallback
}
