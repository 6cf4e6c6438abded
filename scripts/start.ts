import { build } from './build.ts'
import { startWebServer } from './web-server.ts'

console.log('Building the app …')
await build({ platform: 'web', folder: '.data/web' })
const server = await startWebServer({
  port: 3100,
  pages: { folder: '.data/web' },
  service: { onSignInCode: (email, code) => console.log(`Sign-in code for ${email}: ${code}`) },
})
console.log(`Open ${server.url}`)
