import { fileURLToPath } from 'node:url'
import { LocalService } from '.'

const port = Number(process.env.PORT ?? 4173)
const phone = process.env.PHONE || 'android'
if (phone !== 'android' && phone !== 'iphone' && phone !== 'none') {
  console.error('PHONE must be android, iphone or none.')
  process.exit(1)
}
const dist = fileURLToPath(new URL('../dist', import.meta.url))
try {
  await new LocalService({ dist, phone: phone === 'none' ? undefined : phone }).listen(port)
  console.log(`Quenvale is ready: http://localhost:${port}`)
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
  console.error(`Port ${port} is taken. Choose another one: PORT=4174 npm start`)
  process.exit(1)
}
