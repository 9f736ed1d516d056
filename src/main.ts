import '@/styles/base.css'
import { createApp } from 'vue'
import App from './App.vue'
import { launchApp, prepareApp } from './launch'

const app = createApp(App)
app.config.errorHandler = (error, component, hook) => {
  const { message, stack } = error as Error
  const name = component?.$options.name ?? component?.$options.__name ?? 'unknown'
  console.error(`[GlobalVueError] component=${name} hook=${hook} message=${message}\nstack=${stack}`)
}
void prepareApp().finally(() => {
  app.mount('#app')
  launchApp()
})
