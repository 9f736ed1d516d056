import { readonly, shallowRef } from 'vue'

export interface ToastOptions {
  subtitle?: string
  icon?: 'success' | 'error' | 'fail' | 'loading' | 'none'
  /** The page below takes no touches while the toast shows. */
  mask?: boolean
  /** ms; a loading toast stays until it is hidden or replaced. */
  duration?: number
}

export type ToastKind = 'success' | 'error' | 'loading' | 'none'

const failureWords =
  /失败|错误|出错|异常|无法|不能|不存在|不正确|不合法|不符合|超过|超出|上限|已达|未能|未获取|未找到|未登录|未选择|缺少|不可用|不支持|为空|格式不|过大|太大|请先|请选择|请填写|请上传|请输入|请勾选|请同意|fail|error|invalid|cannot|can.?t|required|denied|not found|unable/i

/** A message without an icon gets the error icon when it contains a failure word. */
export function classifyToastKind(icon: string | undefined, title: string): ToastKind {
  if (icon === 'success' || icon === 'loading' || icon === 'error') return icon
  return icon === 'fail' || failureWords.test(title) ? 'error' : 'none'
}

interface Toast {
  id: number
  title: string
  subtitle: string
  kind: ToastKind
  mask: boolean
}

const current = shallowRef<Toast | null>(null)
export const currentToast = readonly(current)
let timer: ReturnType<typeof setTimeout> | undefined
let lastId = 0

/** Shows one message in the middle of the app; it replaces an earlier one. */
export function showToast(
  title: string,
  { subtitle = '', icon, mask = false, duration = 1500 }: ToastOptions = {},
) {
  clearTimeout(timer)
  const kind = classifyToastKind(icon, title)
  current.value = { id: ++lastId, title, subtitle, kind, mask }
  if (kind !== 'loading') timer = setTimeout(hideToast, duration)
}

export function hideToast() {
  clearTimeout(timer)
  current.value = null
}
