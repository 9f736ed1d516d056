import { readObject } from '@/utils/format/values'

/** The promotion for people who never signed in here, as the service's public configuration fills it. */
export interface NewAppUserLoginPopupConfig {
  enabled: boolean
  title: string
  content: string
  imageUrl: string
  buttonText: string
  targetUrl: string
  targetType: string
}

/** The aliases that the service uses for each field; the first non-empty one wins. */
const fieldNames = {
  title: ['title', 'popupTitle', 'headline', 'heading', 'mainTitle'],
  content: ['content', 'text', 'desc', 'description', 'body', 'subTitle', 'subtitle', 'summary'],
  imageUrl: ['imageUrl', 'image', 'imgUrl', 'cardImageUrl', 'cardImage', 'card'],
  buttonText: ['buttonText', 'buttonName', 'actionText', 'actionName', 'name'],
  targetUrl: ['targetUrl', 'buttonUrl', 'buttonPath', 'jumpUrl', 'jumpPath', 'path', 'url'],
  targetType: ['targetType', 'jumpType', 'linkType', 'type'],
}

export function normalizePopupConfig(raw: unknown): NewAppUserLoginPopupConfig {
  const record = readObject(raw)
  const first = (names: string[]) =>
    names.map(name => String(record[name] ?? '').trim()).find(text => text) ?? ''
  const on = record.enabled ?? record.enable ?? record.visible ?? record.show
  return {
    enabled: on === true || on === 1 || String(on).trim().toLowerCase() === 'true',
    title: first(fieldNames.title),
    content: first(fieldNames.content),
    imageUrl: first(fieldNames.imageUrl),
    buttonText: first(fieldNames.buttonText),
    targetUrl: first(fieldNames.targetUrl),
    targetType: first(fieldNames.targetType).toLowerCase(),
  }
}

export function isPopupConfigShowable(raw: unknown): boolean {
  const { enabled, imageUrl, targetUrl, title, content } = normalizePopupConfig(raw)
  return enabled && !!(imageUrl || targetUrl || title || content)
}

/** Whether a target belongs to the browser rather than to a page of the app. */
export const isExternalTarget = (link: string, type = ''): boolean =>
  ['external', 'url'].includes(type.trim().toLowerCase()) || /^https?:\/\//i.test(link.trim())

/** The page's path with a leading slash; empty for an empty link. */
export const toPagePath = (link: string): string => link.trim().replace(/^(?=[^/])/, '/')
