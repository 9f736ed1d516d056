import { user } from './modules/user'
import { agent } from './modules/agent'
import { device } from './modules/device'
import { deviceProvisioning } from './modules/deviceProvisioning'
import { model } from './modules/model'
import { soundReproduction } from './modules/soundReproduction'
import { dict } from './modules/dict'
import { varIvazu } from './modules/varIvazu'
import { voiceprint } from './modules/voiceprint'
import { createVud } from './modules/createVud'
import { comment } from './modules/comment'
import { agentRelation } from './modules/agentRelation'
import { appChat } from './modules/appChat'
import { groupChat } from './modules/groupChat'
import { member } from './modules/member'
import { message } from './modules/message'
import { vault } from './modules/vault'
import { wacal } from './modules/wacal'
import { growth } from './modules/growth'
import { share } from './modules/share'
import { pin } from './modules/pin'
import { story } from './modules/story'
import { personaQuiz } from './modules/personaQuiz'
import { wa } from './modules/wa'
import { murmur } from './modules/murmur'
import { foster } from './modules/foster'
import { invite } from './modules/invite'
import { live2d } from './modules/live2d'
import { marketing } from './modules/marketing'
import { push } from './modules/push'
import { usage } from './modules/usage'

/** Every call of the service, by feature. */
export const api = {
  user,
  agent,
  device,
  deviceProvisioning,
  model,
  soundReproduction,
  dict,
  varIvazu,
  voiceprint,
  createVud,
  comment,
  agentRelation,
  appChat,
  groupChat,
  member,
  message,
  vault,
  wacal,
  growth,
  share,
  pin,
  story,
  personaQuiz,
  wa,
  murmur,
  foster,
  invite,
  live2d,
  marketing,
  push,
  usage,
}
