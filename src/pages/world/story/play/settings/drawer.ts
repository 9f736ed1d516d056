import { clamp, objectPick } from '@vueuse/core'
import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import type {
  StoryDrawerInfo,
  StoryModelOption,
  StoryPlayState,
  StoryPrefPatch,
} from '@/api/modules/story-reader'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { createWriteQueue, repeatIfLost } from '@/utils/async/write'
import { isOn, readList } from '@/utils/format/values'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import type { Play } from '../play'
import type { Tiles } from '../turns/tiles'
import type { Background } from './background'
import type { Preferences, StoryReadPref } from './preferences'

export type Drawer = ReturnType<typeof createDrawer>

/** What lies over the drawer. */
type Layer = 'history' | 'voices' | 'endChapter' | 'finish'

interface Modules {
  play: Play
  preferences: Preferences
  background: Background
  tiles: Tiles
}

export function createDrawer({ play, preferences, background, tiles }: Modules) {
  const isOpen = ref(false)
  const layer = ref<Layer>()
  const isModelListOpen = ref(false)
  const info = ref<StoryDrawerInfo>({})
  /** A model switch, an upload, the end of the chapter or the finish is running. */
  const busy = ref(false)
  /** What the user has set since the drawer opened; a slow response must not undo it. */
  let changedPref: Partial<StoryReadPref> = {}

  /** Of two quick changes, the service must get the last one last. */
  const prefWrites = createWriteQueue()

  async function fetchDrawer() {
    await prefWrites.earlier()
    return api.story.drawer(play.playId)
  }
  const loader = useLoader(fetchDrawer, {
    onData(data) {
      if (!data) return
      info.value = data
      const { fontScale, lineMode, typeSpeed, backgroundDepth, textFullscreen } = data.pref ?? {}
      preferences.apply({
        fontScale,
        lineMode,
        typeSpeed,
        backgroundDepth: backgroundDepth ?? preferences.pref.backgroundDepth,
        textFullscreen: textFullscreen ?? preferences.pref.textFullscreen,
        ...changedPref,
      })
    },
    onError: error => showFailure(error, t('story.loadFail')),
  })

  watch(isOpen, open => {
    layer.value = undefined
    if (!open) return
    isModelListOpen.value = false
    changedPref = {}
    void loader.load()
  })

  // A refused turn may open the tile sheet over the drawer, and the sheet has the same switch.
  watch(
    () => tiles.isOpen,
    open => !open && isOpen.value && loader.load(),
  )

  /** Closes the drawer before an action that leads away from it. */
  function closeAnd(action: () => unknown) {
    isOpen.value = false
    action()
  }

  async function savePref(patch: StoryPrefPatch, failedText = t('story.loadFail')): Promise<boolean> {
    try {
      const saved = (await prefWrites.run(() => api.story.savePref(patch))) ?? patch
      // Only what was sent: a late response must not undo another change.
      info.value.pref = {
        ...info.value.pref,
        ...objectPick(saved, Object.keys(patch) as (keyof typeof saved)[]),
      }
      if (loader.loading) void loader.load()
      return true
    } catch (error) {
      showFailure(error, failedText)
      return false
    }
  }

  /** With `persist` off, as while a slider is dragged, the change only shows. */
  function changePref(change: Partial<StoryReadPref>, { persist = true } = {}) {
    Object.assign(changedPref, change)
    preferences.apply(change, { persist })
    if (persist && !('textFullscreen' in change)) void savePref(change)
  }

  /** The value that is being saved. */
  const pendingSpending = ref<boolean>()
  const spendsTiles = computed(() => pendingSpending.value ?? isOn(info.value.pref?.tileConsumeEnabled))
  const setSpendsTiles = exclusive(async (on: boolean) => {
    pendingSpending.value = on
    await savePref({ tileConsumeEnabled: on ? 1 : 0 }, t('story.tileSaveFail'))
    pendingSpending.value = undefined
  })

  const changePlay = exclusive(busy, async (request: () => Promise<StoryPlayState | null>) => {
    try {
      play.applyState(await play.change(() => repeatIfLost(request)))
      return true
    } catch (error) {
      showFailure(error, t('story.loadFail'))
      return false
    }
  })

  const models = computed(() => readList(info.value.models))
  const currentModel = computed(
    () =>
      models.value.find(({ selected }) => selected) ??
      models.value.find(({ id }) => id === info.value.currentModelId),
  )

  async function pickModel(model: StoryModelOption) {
    if (model.locked) return showToast(t('story.drawerMemberOnlyModel'))
    if (model !== currentModel.value) {
      const request = () => api.story.switchModel({ playId: Number(play.playId), modelId: model.id })
      if (!(await changePlay(request))) return
      for (const other of models.value) other.selected = other.id === model.id
      showToast(t('story.drawerModelSwitched', [model.name]))
    }
    isModelListOpen.value = false
  }

  async function confirmEnding() {
    const request = layer.value === 'finish' ? api.story.finishPlay : api.story.endChapter
    if (await changePlay(() => request(play.playId))) isOpen.value = false
  }

  async function offerMembership() {
    const confirmed = await askConfirm({
      title: t('story.readBackgroundMemberTitle'),
      content: t('story.readBackgroundMemberTip'),
      confirmText: t('story.goMember'),
    })
    if (confirmed) closeAnd(() => openPage('pages/member/index'))
  }

  const uploadBackground = exclusive(busy, async (picture: File) => {
    try {
      void background.change(await withLoading(t('common.uploading'), api.user.uploadImg(picture)))
    } catch (error) {
      showFailure(error, t('story.readBackgroundUploadFail'))
    }
  })

  async function pickBackground() {
    if (busy.value) return
    // Without the response a member would be asked to become one.
    if (!loader.data) await loader.load()
    if (!loader.data || !isOpen.value) return
    if (!isOn(info.value.member)) return offerMembership()
    const [picture] = await chooseImageWithPermission()
    if (picture) await uploadBackground(picture)
  }

  return proxyRefs({
    isOpen,
    layer,
    info,
    busy,
    title: computed(() => info.value.storyTitle || play.title),
    isFreeform: computed(() => !!info.value.status && (!!info.value.freeform || !info.value.chapterCount)),
    quotaPercent: computed(() =>
      Number.isFinite(info.value.quotaPercent) ? clamp(info.value.quotaPercent!, 0, 100) : 100,
    ),
    closeAnd,
    savePref,
    changePref,
    spendsTiles,
    setSpendsTiles,
    isModelListOpen,
    models,
    currentModel,
    pickModel,
    confirmEnding,
    pickBackground,
  })
}
