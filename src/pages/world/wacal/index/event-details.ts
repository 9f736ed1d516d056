import { Check, Clock, Eye, MapPin } from 'lucide-vue-next'
import type { Component } from 'vue'
import type { WacalEvent } from '@/api/modules/wacal'
import { placeText } from '@/features/calendar/shows'
import { openPage } from '@/shell/pages'
import { t } from '@/texts'
import type { Changes } from './changes'
import { doneAtText, etaText, todoActLabel, watchText } from './labels'

interface EventDetails {
  meta?: { icon: Component; text: string; tone?: 'due' | 'late' | 'done' }
  action?: { text: string; look?: 'main' | 'danger'; run: () => unknown }
}

/** The line below an event's title, and its button. */
export function eventDetails(event: WacalEvent, changes: Changes): EventDetails {
  const late = (event.etaDays ?? 0) < 0
  const deadline = { icon: Clock, text: etaText(event), tone: late ? 'late' : 'due' } as const
  switch (event.type) {
    case 'show':
      return {
        meta: { icon: MapPin, text: placeText(event) },
        action: {
          text: t(event.liked ? 'wacal.wanted' : 'wacal.want'),
          look: event.liked ? 'main' : undefined,
          run: () => changes.toggleLike(event),
        },
      }
    case 'todo':
      return {
        meta: deadline,
        action: {
          text: todoActLabel(event),
          look: late ? 'danger' : undefined,
          run: () => event.itemId && openPage('pages/world/vault/item/index', { id: String(event.itemId) }),
        },
      }
    case 'watch':
      return {
        meta: { icon: Eye, text: watchText(event) },
        action: { text: t('wacal.seeWatch'), run: () => openPage('pages/world/vault/watch/index') },
      }
    case 'task':
      return {
        meta: event.done ? { icon: Check, text: doneAtText(event), tone: 'done' } : deadline,
        action: {
          text: t(event.done ? 'wacal.taskRestore' : 'wacal.taskDone'),
          run: () => changes.toggleDone(event),
        },
      }
    default:
      return {}
  }
}
