/*
 * Merges the avatar and catalogue calls into one object; on a shared name the catalogue's wins.
 */
import { avatarCalls } from './avatar'
import { catalogueCalls } from './catalogue'

export const createVud = { ...avatarCalls, ...catalogueCalls }
