import { createPins } from '@/utils/app/pins'

export const {
  ids: pinnedAgentIds,
  load: loadDollPins,
  toggle: toggleDollPin,
  forget: forgetDollPin,
} = createPins('home_agent', 'homeDollPinned', {
  pinned: 'home.pinned',
  unpinned: 'home.unpinned',
  failed: 'home.pinFailed',
})
