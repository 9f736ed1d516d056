import type { Service } from '../service'

/** No advertisement has brought an install to the local service. */
export function marketing(service: Service) {
  const unmatched = () => ({ matched: false })
  service.onPublic('POST /marketing/xhs/attribution', unmatched)
  service.onPublic('POST /marketing/tencent/attribution', unmatched)
  service.onPublic('POST /marketing/juliang/attribution', unmatched)
}
