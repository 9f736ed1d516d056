/*
 * Reports advertising attribution to three routes through one shared factory, `report`. It is
 * curried so that the record type is given first and the route is inferred from the argument.
 */
import { customCall } from '../call'
import type { Envelope } from '../errors'
import { apiRequest } from '../http'

export interface XhsAttributionReport {
  platform: string
  appId: string
  deviceModel: string
  osVersion: string
  paid?: string
  caid1Md5?: string
  idfv?: string
  idfaMd5?: string
  androidIdMd5?: string
}

export interface TencentAttributionReport {
  platform: string
  idfv?: string
  caidList?: string[]
  oaidMd5?: string
}

export interface JuliangAttributionReport {
  platform: string
  deviceId: string
  packageName: string
  activeTime: number
  clickId?: string
}

/** Whether the service found the advertisement that brought this install. */
export type AttributionResult = boolean | { matched?: unknown } | null

/** A launch is reported anonymously, a sign-in with the token. */
const report =
  <Sent extends object>() =>
  <Route extends `POST ${string}`>(route: Route) =>
    customCall<AttributionResult, Sent>()(
      route,
      (record: Sent, options?: { noAuth?: boolean }): Promise<Envelope<AttributionResult>> =>
        apiRequest('POST', route.slice('POST '.length), record, { ...options, asksLogin: false }),
    )

/**
 * The route's method prefix is cut off before the request: "POST /marketing/xhs/attribution"
 * becomes "/marketing/xhs/attribution". `asksLogin: false` is spread last, so a caller's options
 * cannot override it; pass `noAuth` for the report at launch, before there is a token.
 */
export const marketing = {
  reportXhsAttribution: report<XhsAttributionReport>()('POST /marketing/xhs/attribution'),
  reportTencentAttribution: report<TencentAttributionReport>()('POST /marketing/tencent/attribution'),
  reportJuliangAttribution: report<JuliangAttributionReport>()('POST /marketing/juliang/attribution'),
}
