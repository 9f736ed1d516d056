import '@/styles/base.css'
import { createApp } from 'vue'
import App from './App.vue'
import { launchApp } from './launch'

const app = createApp(App)
app.config.errorHandler = (error, component, hook) => {
  const { message, stack } = error as Error
  const name = component?.$options.name ?? component?.$options.__name ?? 'unknown'
  console.error(`[GlobalVueError] component=${name} hook=${hook} message=${message}\nstack=${stack}`)
}
void launchApp().finally(() => app.mount('#app'))
