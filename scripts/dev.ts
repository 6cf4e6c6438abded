import { spawn } from 'node:child_process'
import { startWebServer } from './web-server.ts'

const bundlerPort = 8081
const bundler = spawn('expo', ['start', '--port', String(bundlerPort)], {
  env: { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
  stdio: 'inherit',
})
bundler.on('exit', (code) => process.exit(code ?? 1))

const server = await startWebServer({
  port: 3100,
  pages: { bundlerPort },
  service: { onSignInCode: (email, code) => console.log(`Sign-in code for ${email}: ${code}`) },
})
console.log(`Open ${server.url}; it follows every change you save.`)
