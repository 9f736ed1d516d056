import { t } from '@/texts'
import { requireLogin } from '@/api/login'

export const requireEditorLogin = () => requireLogin({ content: t('avatarBuilder.loginTip') })
