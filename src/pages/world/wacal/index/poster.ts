import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { CalendarMilestone, MoodSnapshot } from '@/api/modules/growth'
import { monthText, splitDateKey } from '@/features/calendar/calendar'
import { moodStyle } from '@/features/growth/styles'
import { ownerNickname } from '@/features/poster/poster'
import type { WacalPosterData } from '@/features/poster/wacal-poster'
import type { VaultDoll } from '@/features/vault/data/requests'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { appTheme } from '@/utils/app/theme'
import { useLoader } from '@/utils/async/loader'
import { readNumber } from '@/utils/format/values'
import { toCell } from './cells'
import { weekLabels } from './labels'
import type { Period } from './period'
import type { GrowthDays } from './sections'
import type { Sources } from './sources'

const moodTexts: Record<string, string> = { joy: 'Joy', calm: 'Calm', trust: 'Trust', longing: 'Longing' }

/** Only moods and milestones: notes, to-dos, the watch list and shows are private. */
export function posterData(
  { year, month, monthDays, today }: Pick<Period, 'year' | 'month' | 'monthDays' | 'today'>,
  growthDays: GrowthDays,
  vaultDolls: Pick<VaultDoll, 'name' | 'agentId'>[],
): WacalPosterData {
  const nameOf = ({ doll, agentId }: MoodSnapshot | CalendarMilestone) =>
    doll || vaultDolls.find(vaultDoll => agentId && vaultDoll.agentId === String(agentId))?.name || ''
  const dates = monthDays.filter(Boolean)

  const dolls = new Map<string, { name: string; mood: string; color: string; memories: number }>()
  for (const snapshot of dates.flatMap(date => growthDays[date]?.snapshots ?? [])) {
    const id = String(snapshot.agentId || snapshot.doll || '')
    const { name, memories } = dolls.get(id) ?? {
      name: nameOf(snapshot) || t('shareSheet.dollFallback'),
      memories: 0,
    }
    dolls.set(id, {
      name,
      mood: t(`shareSheet.mood${moodTexts[snapshot.dominant_emotion ?? ''] ?? 'Neutral'}`),
      color: moodStyle(snapshot.dominant_emotion).color,
      memories: memories + readNumber(snapshot.memory_count),
    })
  }

  const milestones = dates.flatMap(date =>
    (growthDays[date]?.milestones ?? []).map(milestone => ({
      date: `${month}/${splitDateKey(date).day}`,
      doll: nameOf(milestone),
      title: milestone.title ?? '',
      content: milestone.content ?? '',
    })),
  )

  const cells = monthDays.map(date => {
    if (!date) return null
    const { day, lunar, growthDots } = toCell(date, [], growthDays[date])
    return { d: day, lunar: lunar.label, isToday: date === today, dots: growthDots }
  })

  const memories = [...dolls.values()].reduce((sum, doll) => sum + doll.memories, 0)
  const stats = { memories, dolls: dolls.size || vaultDolls.length, milestones: milestones.length }
  return {
    type: 'wacal',
    year,
    month: monthText(month),
    stats,
    weekLabels: weekLabels(),
    cells,
    dolls: [...dolls.values()],
    milestones,
  }
}

/** The sheet opens at once and draws again when the link arrives. */
export function useMonthShare(period: Period, { growth, dolls }: Sources) {
  const open = ref(false)
  const link = useLoader(
    async () => (await api.share.shareWacal({ yearMonth: period.yearMonth, theme: appTheme.value })).data,
    {
      onError(error) {
        open.value = false
        showFailure(error, t('wacal.opFailed'))
      },
    },
  )

  function show() {
    if (open.value) return
    open.value = true
    link.data = undefined
    void link.load()
  }

  return proxyRefs({
    open,
    link,
    show,
    title: computed(() => t('shareSheet.namedWacalTitle', { name: ownerNickname() })),
    poster: computed(() => posterData(period, growth.data ?? {}, dolls.data ?? [])),
  })
}
