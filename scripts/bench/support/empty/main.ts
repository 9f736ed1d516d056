import { createApp, h, ref } from 'vue'

/** The smallest Vue page with two screens: what any app costs on this machine. */
const next = ref(false)
createApp(() => [
  h('h1', { class: next.value ? 'second' : 'first' }, next.value ? 'Second' : 'First'),
  h('button', { onClick: () => (next.value = true) }, 'Next'),
]).mount('#app')
