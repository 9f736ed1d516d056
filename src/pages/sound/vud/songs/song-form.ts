/*
 * Holds the input for a new song and turns it into an upload. Collection and voice are stored as
 * ids and looked up in the loaded lists, so a choice counts only while its entry is there.
 * `submit` checks the fields in turn, waits for the file's length check, uploads the audio and
 * passes the resulting URL with the other fields to `save`.
 */
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { SongDraft } from '@/api/modules/voice-studio'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { renameForUpload } from '../shared/audio-files'
import { useSongFile } from './song-file'

/** `save` registers the uploaded song and tells whether that worked. */
export function useSongForm(save: (song: SongDraft) => Promise<boolean>) {
  const songName = ref('')
  const collectionId = ref('')
  const voiceId = ref('')
  const file = useSongFile()

  const collections = useLoader(async () => {
    const { data } = await api.model.getModelNames('TTS', ' ')
    return data.map(({ id, modelName = '' }) => ({ id: String(id), text: modelName }))
  })
  const voiceLists = useLoader(async (ownerId: string) => {
    const { data } = await api.model.getModelVoices(ownerId)
    // The owner travels with its voices, so that `voices` can tell the list of an earlier
    // collection from that of the chosen one.
    return { ownerId, voices: data.map(({ id, name = '' }) => ({ id: String(id), text: name })) }
  })

  const collection = computed(() => collections.data?.find(({ id }) => id === collectionId.value))
  /** Only those of the chosen collection, also while its request runs or has failed. */
  const voices = computed(() =>
    voiceLists.data?.ownerId === collectionId.value ? voiceLists.data.voices : [],
  )
  // An id that is not in the chosen collection's list gives undefined, which `submit` treats as no
  // choice. `chooseCollection` can therefore leave the old id in place.
  const voice = computed(() => voices.value.find(({ id }) => id === voiceId.value))

  function reset() {
    songName.value = collectionId.value = voiceId.value = ''
    file.clear()
  }

  /** True when the song has been added. */
  async function submit() {
    if (!songName.value) return showToast(t('AddSong.请输入歌曲名称'))
    if (!collection.value) return showToast(t('AddSong.请选择音色集'))
    if (!voice.value) return showToast(t('AddSong.请选择音色'))
    if (!file.chosen) return showToast(t('sound.selectAudioFirst'))
    // Put together before the waits below, so that input changed during the upload does not get
    // into the song being sent.
    const song = { songName: songName.value, ttsModelId: collection.value.id, ttsVoiceId: voice.value.id }
    // A file shows before its length is known, so `chosen` alone is not enough. If the check
    // fails, the toast has already given the reason and `submit` just ends.
    const audio = await file.checked()
    if (!audio) return
    try {
      const upload = renameForUpload(audio, audio.name, 'temp_audio')
      const sent = api.soundReproduction.songUpload(upload, song)
      const { data: songUrl } = await withLoading(t('common.uploading'), sent)
      return await save({ songUrl, ...song })
    } catch (error) {
      showFailure(error, t('AddSong.歌曲上传失败'))
    }
  }

  return proxyRefs({
    songName,
    collections,
    collection,
    voiceLists,
    voices,
    voice,
    voiceId,
    file,
    reset,
    submit,
    chooseCollection(id: string) {
      collectionId.value = id
      void voiceLists.load(id)
    },
    /** Repeats the requests for options that have failed. */
    retry() {
      if (collections.failed) void collections.load()
      if (voiceLists.failed && collectionId.value) void voiceLists.load(collectionId.value)
    },
  })
}
