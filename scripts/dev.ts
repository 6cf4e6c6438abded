import { spawn, spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { buildWorkshop } from './build.ts'
import { answers, findFreePort, requirePort } from './port.ts'
import { startWebServer } from './web-server.ts'

const onPhone = process.argv.includes('--phone')
// A phone looks for the service on 3100, where it may run already from another terminal.
const port = onPhone ? 3100 : await requirePort()
const bundlerPort = onPhone ? 8081 : await findFreePort()

const start = onPhone ? ['run:android'] : ['start', '--localhost']
const bundler = spawn('expo', [...start, '--port', String(bundlerPort)], {
  env: { ...process.env, EXPO_NO_TELEMETRY: '1', ...(onPhone ? {} : { EXPO_OFFLINE: '1' }) },
  stdio: onPhone ? 'inherit' : ['inherit', 'pipe', 'inherit'],
})
// It names its own address, where the app would find no service.
bundler.stdout?.on('data', (chunk: Buffer) =>
  process.stdout.write(String(chunk).replaceAll(`localhost:${bundlerPort}`, `localhost:${port}`)),
)
bundler.on('exit', (code) => process.exit(code ?? 1))
while (!(await answers(bundlerPort))) await wait(200)

if (!(await answers(port))) {
  const server = await startWebServer({
    port,
    pages: { bundlerPort },
    prepareWorkshop: buildWorkshop,
    service: { onSignInCode: (email, code) => console.log(`Sign-in code for ${email}: ${code}`) },
  })
  console.log(`Open ${server.url}. It follows every change you save.`)
}
if (onPhone) leadPhonesTo(port)

/** "localhost" is the phone itself, unless its cable leads on to this machine. */
function leadPhonesTo(servicePort: number) {
  const { ANDROID_HOME, ANDROID_SDK_ROOT } = process.env
  const tools = ANDROID_HOME ?? ANDROID_SDK_ROOT
  const adb = tools ? join(tools, 'platform-tools', 'adb') : 'adb'
  const { stdout } = spawnSync(adb, ['devices'], { encoding: 'utf8' })
  for (const [, phone = ''] of (stdout ?? '').matchAll(/^(\S+)\tdevice$/gm)) {
    const address = `tcp:${servicePort}`
    spawnSync(adb, ['-s', phone, 'reverse', address, address], { stdio: 'inherit' })
  }
}
