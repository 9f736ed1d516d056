import { fileURLToPath } from 'node:url'
import { LocalService } from '.'

const port = Number(process.env.PORT ?? 4173)
try {
  await new LocalService({ dist: fileURLToPath(new URL('../dist', import.meta.url)) }).listen(port)
  console.log(`Quenvale is ready: http://localhost:${port}`)
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
  console.error(`Port ${port} is taken. Choose another one: PORT=4174 npm start`)
  process.exit(1)
}
