import { nativePlugin, refusalOf } from './host'

export type ShareProvider = 'weixin' | 'qq' | 'sinaweibo'

export interface ShareTarget {
  provider: ShareProvider
  /** WeChat only: a chat or Moments. */
  scene?: 'WXSceneSession' | 'WXSceneTimeline'
}

interface WebPage {
  href: string
  title: string
  summary: string
}

/** The thumbnail is made only for an app that shows one: a browser refuses to share long after the tap. */
export type ShareContent = { image: File } | (WebPage & { thumbnail?: () => Promise<Blob | undefined> })

/** The host's way into one app. */
type HostShare = (
  request: Pick<ShareTarget, 'scene'> & ({ image: Blob } | (WebPage & { thumbnail?: Blob })),
) => Promise<void>

/** The host's plugin "share": the apps that it can share to. */
export type SharePlugin = Partial<Record<ShareProvider, HostShare>>

export type ShareOutcome = 'shared' | 'cancelled' | 'noApp' | 'failed'

/** By the host's code, else by the words of the app that was to share. */
function outcomeOf(error: unknown): ShareOutcome {
  const { errMsg, message } = Object(error)
  const reason = String(refusalOf(error) ?? errMsg ?? message ?? error)
  if (/cancel/i.test(reason)) return 'cancelled'
  return /not\s*installed|uninstall|未安装|no\s*app/i.test(reason) ? 'noApp' : 'failed'
}

/** Shares through the host's app, else through the browser's share sheet. Never rejects. */
export async function share({ provider, scene }: ShareTarget, content: ShareContent): Promise<ShareOutcome> {
  const plugin = nativePlugin<SharePlugin>('share')
  try {
    if (plugin?.[provider]) {
      const request = 'image' in content ? content : { ...content, thumbnail: await content.thumbnail?.() }
      await plugin[provider]({ ...request, scene })
    } else {
      const data =
        'image' in content
          ? { files: [content.image] }
          : { url: content.href, title: content.title, text: content.summary }
      if (!navigator.canShare?.(data)) return 'noApp'
      await navigator.share(data)
    }
    return 'shared'
  } catch (error) {
    return outcomeOf(error)
  }
}
