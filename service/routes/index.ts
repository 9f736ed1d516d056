import type { Service } from '../service'
import { agent } from './agent'
import { agentRelation } from './agentRelation'
import { appChat } from './appChat'
import { catalogue } from './catalogue'
import { comment } from './comment'
import { createVud } from './createVud'
import { device } from './device'
import { deviceProvisioning } from './deviceProvisioning'
import { eyes } from './eyes'
import { foster } from './foster'
import { groupChat } from './groupChat'
import { growth } from './growth'
import { identity } from './identity'
import { invite } from './invite'
import { marketing } from './marketing'
import { member } from './member'
import { message } from './message'
import { model } from './model'
import { murmur } from './murmur'
import { payment } from './payment'
import { people } from './people'
import { personaQuiz } from './personaQuiz'
import { pin } from './pin'
import { push } from './push'
import { roleConfig } from './roleConfig'
import { share } from './share'
import { songs } from './songs'
import { story } from './story'
import { storyReader } from './storyReader'
import { storyTurns } from './storyTurns'
import { studio } from './studio'
import { storyDrafting } from './storyDrafting'
import { usage } from './usage'
import { user } from './user'
import { varIvazu } from './varIvazu'
import { vault } from './vault'
import { voiceprint } from './voiceprint'
import { voiceStudio } from './voiceStudio'
import { wa } from './wa'
import { wacal } from './wacal'

/** One file per topic, most of them named after their namespace in `src/api/modules`. */
export const routes: ((service: Service) => void)[] = [
  agent,
  agentRelation,
  appChat,
  catalogue,
  comment,
  createVud,
  device,
  deviceProvisioning,
  eyes,
  foster,
  groupChat,
  growth,
  identity,
  invite,
  marketing,
  member,
  message,
  model,
  murmur,
  payment,
  people,
  personaQuiz,
  pin,
  push,
  roleConfig,
  share,
  songs,
  story,
  storyReader,
  storyTurns,
  studio,
  storyDrafting,
  usage,
  user,
  varIvazu,
  vault,
  voiceprint,
  voiceStudio,
  wa,
  wacal,
]
