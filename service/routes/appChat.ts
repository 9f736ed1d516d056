import { ownAgent } from '../agents'
import { voiceCallsOf } from '../chat/call'
import { chatOf } from '../chat/chat'
import { clearHistory } from '../chat/history'
import { deleteRows, listVersions, regenerate, selectVersion, suggestReplies } from '../chat/latest-exchange'
import { judgeTransfer, suggestActions } from '../chat/gestures'
import { createShare } from '../chat/share'
import { answerRecording, answerPicture } from '../chat/uploads'
import type { Service } from '../service'

export function appChat(service: Service) {
  service.onSocket('/app/chat/ws', call => chatOf(call).open(call))
  service.on('POST /app/chat/audio', answerRecording)
  service.on('POST /app/chat/vision', answerPicture)
  service.on('POST /app/chat/regenerate', regenerate)
  service.on('POST /app/chat/regenerate/history', listVersions)
  service.on('POST /app/chat/regenerate/select', selectVersion)
  service.on('POST /app/chat/history/delete', deleteRows)
  service.on('POST /app/chat/history/clear', call => clearHistory(call, ownAgent(call, call.body.agentId)))
  service.on('POST /app/chat/share', createShare)
  service.on('POST /app/chat/suggestions', suggestReplies)
  service.on('POST /app/chat/action-suggestions', suggestActions)
  service.on('POST /app/chat/transfer/judge', judgeTransfer)
  service.on('POST /app/chat/call/prepare', call => voiceCallsOf(call).prepare(call))
  service.onSocket('/app/chat/call/ws', call => voiceCallsOf(call).open(call))
}
