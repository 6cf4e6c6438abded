import { spawn } from 'node:child_process'
import { connect } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { startWebServer } from './web-server.ts'

const bundlerPort = 8081
const bundler = spawn('expo', ['start', '--port', String(bundlerPort)], {
  env: { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
  stdio: 'inherit',
})
bundler.on('exit', (code) => process.exit(code ?? 1))
while (!(await answers(bundlerPort))) await wait(200)

const server = await startWebServer({
  port: 3100,
  pages: { bundlerPort },
  service: { onSignInCode: (email, code) => console.log(`Sign-in code for ${email}: ${code}`) },
})
console.log(`Open ${server.url}. It follows every change you save.`)

function answers(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(port, '127.0.0.1')
    socket.once('connect', () => resolve(true)).once('error', () => resolve(false))
    socket.once('connect', () => socket.destroy())
  })
}
