import { spend } from '../chat/allowance'
import { speak, toMp3, voiceOf, type Timbre } from '../chat/voice'
import { voicesByModel } from '../role/models'
import { Refusal, type Call, type Service } from '../service'
import { userSlice } from '../state'
import { inspirations } from '../story/narrator'
import { stateOf } from '../story/play-records'
import {
  addVersion,
  findPlay,
  narrationFor,
  playTurn,
  positionOf,
  readableStory,
  readerPrefOf,
  requireStoryAllowance,
  shown,
  speakersOf,
  storyPlaysOf,
  updateStatus,
  type Play,
} from '../story/plays'

const inspirationsOf = userSlice(() => ({ rounds: 0 }))

/** Runs a step that writes the play's last passage, and charges for its length. */
function generate(call: Call, play: Play, write: () => void) {
  requireStoryAllowance(call)
  write()
  spend(call, shown(play.passages.at(-1)!).content, true)
  return stateOf(call, play)
}

function takeTurn(call: Call, playId: unknown, userInput?: string) {
  const play = findPlay(call, playId)
  if (play.status !== 'playing')
    throw new Refusal(400, { zh: '这一章已经结束了', en: 'This chapter is already over' })
  return generate(call, play, () => playTurn(call, play, userInput))
}

function findPassage(call: Call, messageId: unknown) {
  for (const play of storyPlaysOf(call).plays)
    for (const [index, passage] of play.passages.entries()) {
      const version = passage.versions.findIndex(({ id }) => String(id) === String(messageId))
      if (version >= 0) return { play, passage, index, version }
    }
  throw new Refusal(404, { zh: '这一段已经不在了', en: 'This passage is no longer there' })
}

function findEditablePassage(call: Call, messageId: unknown) {
  const found = findPassage(call, messageId)
  const { play, passage } = found
  if (passage.kind === 'opening' || passage.chapter !== play.chapter || play.status === 'finished')
    throw new Refusal(400, { zh: '这一段已经不能改了', en: 'This passage can no longer be changed' })
  return found
}

const toDataUrl = async (text: string, speaker: Timbre | number) =>
  `data:audio/mpeg;base64,${Buffer.from(await toMp3(speak(text, speaker))).toString('base64')}`

export function storyTurns(service: Service) {
  service.on('POST /app/story/reader/advance', call => takeTurn(call, call.body.playId, call.body.userInput))
  service.on('POST /app/story/reader/fast-forward/{playId}', call => takeTurn(call, call.params.playId))

  function inspire(call: Call) {
    requireStoryAllowance(call)
    return inspirations(call, inspirationsOf(call).rounds++)
  }
  service.on(
    'GET /app/story/reader/inspire/{playId}',
    call => findPlay(call, call.params.playId) && inspire(call),
  )
  service.on(
    'GET /app/story/reader/inspire/pre/{storyId}',
    call => readableStory(call, call.params.storyId) && inspire(call),
  )

  service.on('POST /app/story/reader/message/{messageId}/regenerate', call => {
    const { play, passage, index } = findEditablePassage(call, call.params.messageId)
    return generate(call, play, () =>
      addVersion(call, passage, narrationFor(call, play, positionOf(play, index), passage.versions.length)),
    )
  })
  service.on('GET /app/story/reader/message/{messageId}/versions', call => {
    const { passage } = findPassage(call, call.params.messageId)
    return passage.versions.map(({ id }, index) => ({ id, current: index === passage.current }))
  })
  service.on('POST /app/story/reader/message/{versionId}/pick', call => {
    const { play, passage, version } = findEditablePassage(call, call.params.versionId)
    passage.current = version
    return stateOf(call, play)
  })
  service.on('POST /app/story/reader/message/{messageId}/delete', call => {
    const { play, index } = findEditablePassage(call, call.params.messageId)
    play.passages.length = index
    updateStatus(play)
    return stateOf(call, play)
  })
  // An edited turn of the user is answered anew.
  service.on('POST /app/story/reader/message/edit', call => {
    const { messageId, content } = call.body
    const { play, passage, index } = findEditablePassage(call, messageId)
    if (passage.kind === 'user')
      return generate(call, play, () => {
        play.passages.length = index
        playTurn(call, play, content)
      })
    shown(passage).content = content
    return stateOf(call, play)
  })

  // Only the first three lines are spoken: the voice has no words, and making it takes time.
  service.on('POST /app/story/reader/message/{messageId}/speak', async call => {
    const { play, passage } = findPassage(call, call.params.messageId)
    const lines = shown(passage)
      .content.split('\n')
      .filter(line => line && !line.includes('<'))
      .slice(0, 3)
    const narrator =
      voicesByModel['tts-porcelain'].find(({ id }) => id === readerPrefOf(call).ttsVoiceId)?.pitch ?? 190
    if (!call.query.perCharacter) return { audio: await toDataUrl(lines.join('\n'), narrator) }
    const speakerOf = (line: string) => {
      const doll = speakersOf(call, play).find(({ name }) => line.includes('「') && line.includes(name))?.doll
      return doll ? voiceOf(call, doll) : narrator
    }
    return {
      clips: await Promise.all(lines.map(async line => ({ audio: await toDataUrl(line, speakerOf(line)) }))),
    }
  })
}
