import { ownAgent } from '../agents'
import { sessionsWith } from '../chat/history'
import { addPackage, submitModel } from '../live2d/packages'
import { updateFosterCopies } from '../world/fostering'
import { personaFromWish, spellWakeWord } from '../role/persona'
import { configRecordOf, saveConfig } from '../role/record'
import { recall, requestReview } from '../role/review'
import { Refusal, type Call, type Service } from '../service'

function editableAgent(call: Call) {
  const doll = ownAgent(call)
  if ([6, 7].includes(doll.publishStatus))
    throw new Refusal(403, {
      zh: '寄养的娃仅可查看，设定由原主人掌控',
      en: "A fostered doll's settings are view-only. They stay with her owner",
    })
  return doll
}

/** The calls of the role configuration page, from several namespaces. */
export function roleConfig(service: Service) {
  service.on('GET /agent/{agentId}', call => configRecordOf(call, ownAgent(call)))
  service.on('PUT /agent/{agentId}', call => {
    const doll = editableAgent(call)
    saveConfig(doll, call.body)
    submitModel(call, doll)
    updateFosterCopies(call, doll)
  })
  service.on('POST /agent/live2d/upload', async call =>
    addPackage(call, new Uint8Array(await call.body.file.arrayBuffer())),
  )
  service.on('PUT /agent/publishStatus/{agentId}', call => {
    const doll = editableAgent(call)
    if (call.body.publishStatus === '1') requestReview(call, doll)
    else recall(doll)
  })

  // What the doll has said aloud can become an audition clip.
  service.on('GET /agent/agentAudio/{agentId}', call =>
    sessionsWith(call, ownAgent(call))
      .flatMap(({ rows }) => rows)
      .filter(row => row.chatType === 2 && row.audioId)
      .slice(0, 20)
      .map(({ audioId, content }) => ({ key: audioId, name: content.slice(0, 16) })),
  )
  service.on('POST /agent/wakeword/optimize', ({ body }) => {
    const word = spellWakeWord(body.text)
    if (!word)
      throw new Refusal(400, {
        zh: '没能读出这个唤醒词，请试试拼音',
        en: 'Could not read this wake word, please try pinyin',
      })
    return word
  })
  service.on('POST /agent/role/describe', ({ body }) => ({ prompt: personaFromWish(body.text) }))
  service.on('POST /userVoice/design/describe', ({ body }) => ({
    prompt: {
      zh: `${body.text}。吐字清楚，气息平稳，像在身边轻声说话。`,
      en: `${body.text}. Clear words and calm breath, like someone talking softly beside you.`,
    },
  }))
  // Nothing here recognises speech: every recording says the same.
  service.on('POST /userVoice/design/transcribe', () => ({
    text: { zh: '温柔一点，说话慢慢的', en: 'Gentle, and speaking slowly' },
  }))
}
