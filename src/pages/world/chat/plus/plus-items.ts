import { Gift, HandCoins, Handshake, Image, MailOpen, MapPin, Phone, Soup } from 'lucide-vue-next'

/** What the plus panel offers, in its order. */
export const plusItems = [
  { key: 'img', icon: Image, text: 'chat.plusItemImg' },
  { key: 'pay', icon: HandCoins, text: 'chat.plusItemPay' },
  { key: 'hb', icon: Gift, text: 'chat.plusItemHb' },
  { key: 'treat', icon: Soup, text: 'chat.plusItemTreat' },
  { key: 'loc', icon: MapPin, text: 'chat.plusItemLoc' },
  { key: 'inv', icon: MailOpen, text: 'chat.plusItemInv' },
  { key: 'call', icon: Phone, text: 'chat.plusItemCall' },
  { key: 'vow', icon: Handshake, text: 'chat.plusItemVow' },
] as const
