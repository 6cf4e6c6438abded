import { build, buildWorkshop } from './build.ts'
import { requirePort } from './port.ts'
import { startWebServer } from './web-server.ts'

const port = await requirePort()
console.log('Building the app …')
await build({ platform: 'web', folder: '.data/web' })
const server = await startWebServer({
  port,
  pages: { folder: '.data/web' },
  prepareWorkshop: buildWorkshop,
  service: { onSignInCode: (email, code) => console.log(`Sign-in code for ${email}: ${code}`) },
})
console.log(`Open ${server.url}
Sample data for the signed-in account: ${server.url}/workshop/sample-data (built at the first visit, in about a minute)`)
