import { apiRequest, type Envelope } from '../http'

/** Where an install came from. The report of a launch goes anonymously, that of a sign-in with the login. */
const report =
  (source: string) =>
  (record: object, options?: { noAuth?: boolean }): Promise<Envelope> =>
    apiRequest('POST', `/marketing/${source}/attribution`, record, options)

export const marketing = {
  reportXhsAttribution: report('xhs'),
  reportTencentAttribution: report('tencent'),
  reportJuliangAttribution: report('juliang'),
}
