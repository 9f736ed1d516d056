import { askConfirm, type ConfirmOptions } from '@/shell/dialogs'

export const ask = (options: ConfirmOptions) => askConfirm({ maskClosable: true, ...options })

export const warn = (title: string, content: string) =>
  ask({ title, content, tone: 'warning', showCancel: false })
