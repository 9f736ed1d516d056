/*
 * Turns a choice in the plus panel into a card in the chat and a text for the service. Opening a
 * sheet fills in defaults, the computed gesture validates what the user enters, and sendPlusAction
 * closes the sheet and pushes a card. Transfers, red packets and "inv" cards first wait for a
 * decision, which decide plays out before it sends the text; the other kinds settle and send at
 * once. Both waits end early when the surrounding scope is disposed.
 */
import { until } from '@vueuse/core'
import { computed, onScopeDispose, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { Session } from '../turns/session'
import type { TextTurn } from '../turns/text-turn'
import type { Quota } from '../turns/quota'
import type { DollConfig } from '../doll-config'
import type { PictureInput } from '../input/picture-input'
import type { ChatMessageRecord, MessageList } from '../messages/message'
import { showFriendlyFailure } from '../failure'
import {
  normalizeAmount,
  settledCard,
  waitingCard,
  wireText,
  type PlusCard,
  type PlusGesture,
  type PlusKind,
} from './plus-card-text'
import { createPlusOptions, hasOptions } from './plus-options'

/**
 * Upper limits for typed amounts. The drawn amount of a random packet is not checked against them,
 * but it cannot exceed 21.00.
 */
export const maxAmount = { pay: 100_000, hb: 200 }

/** The last ms of the wait, in which the decision is animated. */
const resolvingTime = 360
/**
 * Gives whole milliseconds from 1000 to 3000, both included, because the floored product runs from
 * 0 to 2000.
 */
const decisionDelay = () => 1000 + Math.floor(Math.random() * 2001)

/**
 * Both the text shown on the card and the mark by which gesture and sendPlusAction recognize a
 * random packet.
 */
const hiddenAmount = '??.??'
/**
 * The key is part of text keys: "Birthday" leads to chat.plusHbBirthday and
 * chat.plusHbBirthdayWish, so a new type needs both texts. The first entry is the default.
 */
export const hbTypes = [
  { key: 'Normal', amount: '8.88' },
  { key: 'Random', amount: hiddenAmount },
  { key: 'Birthday', amount: '19.20' },
  { key: 'Festival', amount: '66.60' },
]

interface Dependencies {
  agentId: string
  list: MessageList
  session: Session
  textTurn: TextTurn
  quota: Quota
  dollConfig: DollConfig
  pictureInput: PictureInput
}

/** The plus panel, its sheets and the doll's decisions on cards. */
export function createPlusPanel({
  agentId,
  list,
  session,
  textTurn,
  quota,
  dollConfig,
  pictureInput,
}: Dependencies) {
  const isOpen = ref(false)
  const options = createPlusOptions(agentId, session)
  const isSheetOpen = ref(false)
  const kind = ref<PlusKind>('pay')
  const payAmount = ref('')
  const payNote = ref('')
  const hbType = ref(hbTypes[0])
  const hbAmount = ref('')
  const hbNote = ref('')

  function togglePlusPanel() {
    // A closed quota only prevents opening; an open panel can still be closed.
    isOpen.value = !isOpen.value && !quota.isClosed
  }

  function onPlusItem(item: PlusKind | 'img' | 'call') {
    // The panel stays open behind a sheet until something is sent, whereas a picture or a call
    // closes it first.
    if (item !== 'img' && item !== 'call') return openPlusSheet(item)
    if (item === 'call' && !dollConfig.callSupported) return showToast(t('chat.plusCallUnsupported'))
    isOpen.value = false
    void (item === 'img' ? pictureInput.handlePickImage() : dollConfig.startCall())
  }

  // Resets the fields of every kind, so anything to be restored must be written after this call.
  function openPlusSheet(next: PlusKind) {
    kind.value = next
    payAmount.value = '52.00'
    payNote.value = t('chat.plusPayDefaultNote')
    pickHbType(hbTypes[0])
    // Not awaited: the sheet opens at once, and sending does nothing until an option is there.
    if (hasOptions(next)) void options.fetchPlusOpts(next)
    isSheetOpen.value = true
  }

  function closePlusSheet() {
    // Without this, a late response could fill the sheet that is opened next.
    options.cancel()
    isSheetOpen.value = false
  }

  function pickHbType(type: (typeof hbTypes)[0]) {
    hbType.value = type
    hbAmount.value = type.amount
    hbNote.value = t(`chat.plusHb${type.key}Wish`)
  }

  // ---- sending ----

  /** The sheet's content; undefined while it is incomplete or invalid. */
  const gesture = computed<PlusGesture | undefined>(() => {
    if (kind.value === 'pay') {
      const amount = normalizeAmount(payAmount.value, maxAmount.pay)
      const note = payNote.value.trim() || t('chat.plusPayDefaultNote')
      return amount ? { kind: 'pay', amount, note } : undefined
    }
    if (kind.value === 'hb') {
      const type = t(`chat.plusHb${hbType.value.key}`)
      const isHidden = hbType.value.amount === hiddenAmount
      // The hidden amount bypasses normalizeAmount, since its question marks are not a number.
      const amount = isHidden ? hiddenAmount : normalizeAmount(hbAmount.value, maxAmount.hb)
      return amount ? { kind: 'hb', type, amount, note: hbNote.value.trim() || type } : undefined
    }
    // Undefined while no option exists at the chosen index, which makes the whole gesture
    // undefined.
    const option = options.options[options.chosen]
    return option && { kind: kind.value, title: option.title, desc: option.desc, emoji: option.icon }
  })

  function sendPlusAction() {
    const sent = gesture.value
    if (!sent && hasOptions(kind.value)) return // the options are still loading
    // Checked before anything closes, so a refused send leaves the sheet and its input as they
    // are.
    if (!textTurn.canSend()) return
    if (!sent)
      return showToast(t(kind.value === 'hb' ? 'chat.plusHbAmountInvalid' : 'chat.plusPayAmountInvalid'))
    closePlusSheet()
    isOpen.value = false
    if (sent.kind === 'pay') return session.keepOpenFor(sendTransfer(sent))
    if (sent.kind === 'hb') {
      // Draws from 1.00 to 21.00. The waiting card gets the gesture with the hidden amount, and
      // only the copy passed to decide knows the drawn one, so the card cannot reveal it early.
      const drawn = sent.amount === hiddenAmount ? (Math.random() * 20 + 1).toFixed(2) : sent.amount
      return session.keepOpenFor(decide(push(waitingCard(sent)), { ...sent, amount: drawn }))
    }
    if (sent.kind === 'inv') return session.keepOpenFor(decide(push(waitingCard(sent)), sent))
    const text = wireText(sent)
    // These kinds need no decision, so the card starts out settled and its text goes out in the
    // same step.
    push(settledCard(sent)).wireText = text
    textTurn.sendText(text)
  }

  // Returns the record from the list, which decide later changes in place and sendTransfer may
  // remove.
  function push(card: PlusCard): ChatMessageRecord {
    const message = list.pushMessage({ role: 'me', type: 'card', text: '', card })
    list.scrollToBottom()
    return message
  }

  /** The service decides whether the doll keeps the money; the request time counts towards the wait. */
  async function sendTransfer(sent: PlusGesture & { kind: 'pay' }) {
    // Fixed before the request starts. With a delay of 2000 ms and a reply after 500 ms, decide
    // gets the remaining 1500 ms.
    const deadline = Date.now() + decisionDelay()
    const message = push(waitingCard(sent))
    const { amount, note } = sent
    try {
      const { data } = await api.appChat.transferJudge({ agentId, amount, note })
      // A reply without data takes the same path as a failed request.
      if (!data) throw new Error('The response has no decision')
      // Any outcome other than RETURNED counts as accepted.
      const outcome = data.outcome === 'RETURNED' ? 'back' : 'taken'
      await decide(message, { ...sent, outcome }, deadline - Date.now())
    } catch (error) {
      // The card goes even when the page is not in front; only the message and the sheet are
      // skipped then.
      list.removeMessage(message)
      if (!session.isInFront) return
      const failed = t('chat.plusTransferFailed')
      showFriendlyFailure(error, failed, failed)
      // A sheet that the user has opened meanwhile must not be overwritten.
      if (isSheetOpen.value) return
      // Must come before the next two lines, because it puts the default amount and note back.
      openPlusSheet('pay')
      payAmount.value = amount
      payNote.value = note
    }
  }

  // ---- the doll's decision ----

  const left = new Promise<void>(resolve => onScopeDispose(resolve))

  /** Waits, also for the connection. When the page closes, nothing waits any longer. */
  async function wait(ms: number) {
    await Promise.race([left, new Promise(resolve => setTimeout(resolve, ms))])
    // The connection is checked after the timer, so an interruption that is over by then costs no
    // extra time.
    await Promise.race([left, until(() => session.connState).toBe('ready')])
  }

  /** The card is sent to the service when its decision is shown. */
  async function decide(message: ChatMessageRecord, sent: PlusGesture, delay = decisionDelay()) {
    // A delay of 2000 ms becomes 1640 ms of "pending" and 360 ms of "resolving". A delay that is
    // used up, even a negative one, still leaves the animation.
    await wait(Math.max(0, delay - resolvingTime))
    message.card = { ...message.card!, decision: 'resolving' }
    await wait(resolvingTime)
    const { outcome, inside, foot } = settledCard(sent)
    // Only these fields are taken from the settled card; the rest, such as the note with the
    // hidden amount, stays as it was while waiting.
    message.card = { ...message.card!, outcome, inside, foot, decision: undefined }
    message.wireText = wireText(sent)
    // A card that was deleted during the wait still settles, but its text is not sent.
    if (list.messages.includes(message)) textTurn.sendText(message.wireText)
  }

  return proxyRefs({
    isOpen,
    togglePlusPanel,
    onPlusItem,
    isSheetOpen,
    kind,
    options,
    payAmount,
    payNote,
    hbType,
    hbAmount,
    hbNote,
    pickHbType,
    gesture,
    closePlusSheet,
    sendPlusAction,
  })
}
