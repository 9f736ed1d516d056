import type { CaptchaResult } from '@/api/modules/user'
import { asker } from '@/shell/dialogs'

const captcha = asker<void, CaptchaResult | null>(null)

/**
 * Shows a captcha and returns the answer, or null if the user closes it. The service verifies the answer with the
 * request that carries it.
 */
export const askCaptcha = captcha.ask
/** The pending captcha request, which `CaptchaLayer` shows. */
export const openCaptcha = captcha.open
