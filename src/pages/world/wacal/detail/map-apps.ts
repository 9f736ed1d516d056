import type { WacalShowDetail } from '@/api/modules/wacal'
import { appleMapsUrl } from '@/config'
import { openExternal } from '@/platform/external'
import { getOsName } from '@/platform/host'
import { askAction } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { encodeText } from '@/shell/url'
import { t } from '@/texts'

interface MapAppOption {
  name: string
  /** Tried in this order. */
  urls: string[]
}

const appName = 'Quenvale'

/** 0 is a coordinate too. */
export const hasCoordinates = ({ latitude, longitude }: WacalShowDetail) =>
  [latitude, longitude].every(value => value != null && value !== '' && Number.isFinite(Number(value)))

export function buildMapAppOptions(show: WacalShowDetail, osName: string): MapAppOption[] {
  const [lat, lon] = [Number(show.latitude), Number(show.longitude)]
  const title = show.title || show.address || show.city || '目的地'
  const [name, address] = [title, show.address || show.city || title].map(encodeText)

  const marker = `viewMap?sourceApplication=${appName}&poiname=${name}&lat=${lat}&lon=${lon}&dev=0`
  const route = `amapuri://route/plan/?sourceApplication=${appName}&dlat=${lat}&dlon=${lon}&dname=${name}&dev=0&t=0`
  const amap = { ios: [`iosamap://${marker}`], harmony: [route] }[osName] ?? [
    `androidamap://${marker}`,
    route,
  ]

  return [
    { name: '高德地图', urls: amap },
    {
      name: '腾讯地图',
      urls: [
        `qqmap://map/marker?marker=coord:${lat},${lon};title:${name};addr:${address}&referer=${appName}`,
      ],
    },
    {
      name: '百度地图',
      urls: [
        `baidumap://map/marker?location=${lat},${lon}&title=${name}&content=${address}&coord_type=gcj02&src=${appName}`,
      ],
    },
    ...(osName === 'ios'
      ? [{ name: 'Apple 地图', urls: [`${appleMapsUrl}?ll=${lat},${lon}&q=${name}`] }]
      : []),
  ]
}

function openMapApp({ name, urls: [url, ...fallbacks] }: MapAppOption) {
  if (!url) return void showToast(`${name}未安装或无法打开`)
  const tryNext = () => openMapApp({ name, urls: fallbacks })
  if (!openExternal(url, tryNext)) tryNext()
}

export async function navigateTo(show: WacalShowDetail) {
  const options = buildMapAppOptions(show, getOsName())
  const chosen =
    options[await askAction({ title: t('wacal.navigate'), items: options.map(({ name }) => name) })]
  if (chosen) openMapApp(chosen)
}
