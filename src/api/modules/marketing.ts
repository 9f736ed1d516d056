import { call } from '../call'

export const marketing = {
  reportXhsAttribution: call()('POST /marketing/xhs/attribution'),
  reportTencentAttribution: call()('POST /marketing/tencent/attribution'),
  reportJuliangAttribution: call()('POST /marketing/juliang/attribution'),
}
