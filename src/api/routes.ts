import type { Endpoint } from './call'
import type * as catalogue from './modules'

type Catalogue = typeof catalogue

type EndpointOf<Member> =
  Member extends Endpoint<string, unknown, unknown>
    ? 'endpoint' extends keyof Member
      ? NonNullable<Member['endpoint']>
      : never
    : never

type Endpoints = {
  [Name in keyof Catalogue]: EndpointOf<Catalogue[Name][keyof Catalogue[Name]]>
}[keyof Catalogue]

type Routes = { [Each in Endpoints as Each['route']]: Each }

/** Every route of the catalogue, such as "GET /agent/{agentId}". */
export type Route = keyof Routes
/** The route's body, or its query for GET and DELETE. */
export type SentTo<R extends Route> = Routes[R]['sent']
/** The `data` of the route's envelope. */
export type ReplyOf<R extends Route> = Routes[R]['reply']
