import '@/styles/base.css'
import '@/platform/polyfills'
import { createApp } from 'vue'
import { describeError } from '@/platform/log'
import App from './App.vue'
import { launchApp, prepareApp } from './launch'

const app = createApp(App)
app.config.errorHandler = (error, component, hook) => {
  const { message, stack } = error as Error
  const name = component?.$options.name ?? component?.$options.__name ?? 'unknown'
  console.error(`[GlobalVueError] component=${name} hook=${hook} message=${message}\nstack=${stack}`)
}

async function start() {
  try {
    await prepareApp()
  } catch (error) {
    console.warn('[start] failed', describeError(error))
    return void dispatchEvent(new Event('start-failed')) // index.html offers a retry; it needs no texts
  }
  if (!document.getElementById('app')) return // index.html has put a notice in its place
  app.mount('#app')
  launchApp()
}

// An older browser gets a notice from index.html instead.
if ('findLast' in Array.prototype) void start()
