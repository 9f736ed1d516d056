import { apiRequest, type Envelope } from '../http'

/** Install attribution. A launch is reported anonymously, a sign-in with the token. */
const report =
  (source: string) =>
  (record: object, options?: { noAuth?: boolean }): Promise<Envelope> =>
    apiRequest('POST', `/marketing/${source}/attribution`, record, options)

export const marketing = {
  reportXhsAttribution: report('xhs'),
  reportTencentAttribution: report('tencent'),
  reportJuliangAttribution: report('juliang'),
}
