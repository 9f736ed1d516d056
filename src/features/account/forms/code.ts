import { api } from '@/api'
import { askCaptcha } from '@/features/captcha/ask'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useCountdown } from '@/utils/async/timer'

/** Sends verification codes by SMS or e-mail, each after a captcha and at most one a minute. */
export function useCodeSending() {
  const { seconds, start } = useCountdown()
  return {
    seconds,
    async send({ type, text }: { type: string; text: string }) {
      const captchaData = await askCaptcha()
      if (!captchaData) return
      try {
        const { code, msg } = await api.user.captchaSmsSend({ type, phone: text, captchaData })
        if (code !== 0) return showToast(msg || t('auth.codeSendFailed'), { icon: 'error' })
        start(60)
        showToast(t('auth.codeSent'), { icon: 'success' })
      } catch (error) {
        start(0)
        showFailure(error, t('auth.codeSendFailed'))
      }
    },
  }
}
