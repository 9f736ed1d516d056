import '@/styles/base.css'
import '@/platform/polyfills'
import { createApp } from 'vue'
import App from './App.vue'
import { launchApp, prepareApp } from './launch'

const app = createApp(App)
app.config.errorHandler = (error, component, hook) => {
  const { message, stack } = error as Error
  const name = component?.$options.name ?? component?.$options.__name ?? 'unknown'
  console.error(`[GlobalVueError] component=${name} hook=${hook} message=${message}\nstack=${stack}`)
}
// index.html has told the user of an older browser to update it.
if (!document.getElementById('unsupported'))
  void prepareApp().finally(() => {
    app.mount('#app')
    launchApp()
  })
