import { randomUUID } from 'node:crypto'
import type { Id } from '../../src/api/call'
import type { SongDraft } from '../../src/api/modules/voice-studio'
import { dayFromNow } from '../dates'
import { pageOf } from '../paging'
import { byId, removeEntry } from '../records'
import { modelsByType } from '../role/models'
import { Refusal, type Call, type Service } from '../service'
import { sampleUserId, userSlice } from '../state'
import { findVoice, previewPath } from '../voices/slots'

interface Song extends SongDraft {
  id: string
  /** How often the songs were listed since the fusion began. It is done at the second time. */
  fusionChecks?: number
}

const maxSongs = 20
const dailyFusions = 3
const lyrics = '啦啦啦，月亮爬上小窗台，啦啦啦啦，星星眨眼等你来。'

export const songsOf = userSlice((user, state) => {
  const lullaby = {
    id: '4501',
    songName: '窗台上的摇篮曲',
    ttsModelId: 'tts-porcelain',
    ttsVoiceId: 'voice-moon',
    songUrl: previewPath({ state }, { pitch: 150, speed: 0.5, lilt: 3 }, lyrics),
  }
  return { songs: (user.id === sampleUserId ? [lullaby] : []) as Song[], fusionDays: [] as string[] }
})

const ownSong = (call: Call, id: Id = call.params.songId): Song =>
  byId(songsOf(call).songs, id, { zh: '歌曲不存在', en: 'This song does not exist' })

const fusionsLeft = (call: Call) =>
  dailyFusions - songsOf(call).fusionDays.filter(day => day === dayFromNow(0)).length

function checkFusion(call: Call, song: Song) {
  if (song.fusionChecks === undefined || ++song.fusionChecks !== 2) return
  const pitch = findVoice(call, song.ttsVoiceId)?.timbre?.pitch ?? 220
  song.songUrl = previewPath(call, { pitch, speed: 0.5, lilt: 3 }, lyrics)
}

const toRecord = (call: Call, song: Song) => ({
  ...song,
  isFusion: song.fusionChecks === undefined ? 0 : song.fusionChecks < 2 ? 2 : 1,
  ttsModelName: modelsByType.TTS.find(({ id }) => id === song.ttsModelId)?.modelName,
  ttsVoiceName: findVoice(call, song.ttsVoiceId)?.name,
})

export function songs(service: Service) {
  service.on('GET /userVoice/song', call => {
    const { songs } = songsOf(call)
    for (const song of songs) checkFusion(call, song)
    return pageOf(
      songs.map(song => toRecord(call, song)),
      call.query,
    )
  })
  service.on('POST /userVoice/song/upload', ({ body }) => service.keepUpload(body.file, 'songs'))
  service.on('POST /userVoice/song', call => {
    const { songs } = songsOf(call)
    if (songs.length >= maxSongs) throw new Refusal(400, { zh: '歌曲数量已达上限', en: 'Song limit reached' })
    songs.unshift({ ...call.body, id: randomUUID() })
  })
  service.on(
    'PUT /userVoice/song/name',
    call => void (ownSong(call, call.body.id).songName = call.body.songName),
  )
  service.on('DELETE /userVoice/song/{songId}', call => {
    const { songs } = songsOf(call)
    removeEntry(songs, ownSong(call))
  })
  service.on('GET /userVoice/song/fusion/remainCount', fusionsLeft)
  service.on('POST /userVoice/song/{songId}/fusion', call => {
    const song = ownSong(call)
    if (fusionsLeft(call) < 1)
      throw new Refusal(55007, { zh: '今日融合次数已用完', en: 'No fusions left today' })
    songsOf(call).fusionDays.push(dayFromNow(0))
    song.fusionChecks = 0
  })
}
