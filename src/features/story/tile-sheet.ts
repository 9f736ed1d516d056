import { failureCode } from '@/api/errors'

/** "enable" asks for the consent to spend tiles; "recharge" offers more of them. */
export type TileSheetKind = 'enable' | 'recharge'

const kindsByCode: Partial<Record<number, TileSheetKind>> = { 55001: 'enable', 55002: 'recharge' }

/** The sheet to open for a request that failed for lack of tiles; undefined for any other failure. */
export const tileSheetKindOf = (error: unknown) => kindsByCode[failureCode(error)]
