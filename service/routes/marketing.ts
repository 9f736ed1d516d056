import type { Service } from '../service'

/** No advertisement has brought an install to the local service. */
export function marketing(service: Service) {
  const unmatched = () => ({ matched: false })
  service.on('POST /marketing/xhs/attribution', unmatched, { isPublic: true })
  service.on('POST /marketing/tencent/attribution', unmatched, { isPublic: true })
  service.on('POST /marketing/juliang/attribution', unmatched, { isPublic: true })
}
