import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { failureText } from '@/api/errors'
import { openLogin } from '@/api/login'
import { withLoading } from '@/shell/loading'
import { onPageStale } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { createOnce } from '@/utils/async/write'
import { fetchPage, type Feed } from './feed'

/** The sheet in which the user asks a doll for a murmur. */
export function createSpeakPanel(feed: Feed) {
  const visible = ref(false)
  const generatingAgentId = ref<Id>()
  const options = useLoader(async () => (await api.murmur.generateOptions()).data ?? {}, {
    onError(error): void {
      const reason = failureText(error, '')
      if (reason && options.data) showToast(reason) // without options the sheet itself shows it
    },
  })
  const loadOptions = () => void options.load()
  onPageStale(() => visible.value && loadOptions())

  /** Empty while summons are left. */
  const quotaTip = computed(() => {
    if (!options.data || (options.data.remaining ?? 0) > 0) return ''
    return t(options.data.member ? 'murmur.speakQuotaOut' : 'murmur.speakQuotaOutNormal')
  })

  async function open() {
    if (!userStore.isLoggedIn() && !(await openLogin())) return
    visible.value = true
    loadOptions()
  }

  const generate = createOnce({
    send: async (agentId: Id) => (await api.murmur.generate(agentId)).data,
    list: async () => (await fetchPage(1)).items,
    isAlike: (post, agentId) => post.agentId === agentId,
  })

  async function generateFor(agentId: Id) {
    if (quotaTip.value) return showToast(quotaTip.value)
    if (generatingAgentId.value) return
    generatingAgentId.value = agentId
    try {
      const post = await withLoading(t('murmur.speaking'), generate(agentId))
      visible.value = false
      showToast(t('murmur.speakSuccess'))
      if (post?.id && feed.posts.loaded) feed.posts.merge([post])
      else void feed.posts.refresh()
    } catch (error) {
      showFailure(error, t('murmur.speakFailed'))
      loadOptions()
    } finally {
      generatingAgentId.value = undefined
    }
  }

  return proxyRefs({ visible, options, generatingAgentId, quotaTip, loadOptions, open, generateFor })
}
