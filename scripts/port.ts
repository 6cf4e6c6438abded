import { once } from 'node:events'
import { type AddressInfo, connect, createServer } from 'node:net'
import { parseArgs } from 'node:util'

/** The port named by "--port", else 3100. Where it can't be had, the command ends before its long work. */
export async function requirePort(): Promise<number> {
  const { values } = parseArgs({
    strict: false,
    options: { port: { type: 'string', default: '3100' } },
  })
  const port = Number(values.port)
  const command = process.env.npm_lifecycle_event === 'dev' ? 'npm run dev' : 'npm start'
  const other = `Choose another: ${command} -- --port 3200`
  if (!Number.isInteger(port) || port < 1 || port > 65_535) {
    console.log(`"${values.port}" is no port. ${other}`)
    process.exit(1)
  }
  if (await answers(port)) {
    console.log(`Port ${port} is taken by another program. ${other}`)
    process.exit(1)
  }
  return port
}

/** Says whether a program listens there. */
export function answers(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(port, '127.0.0.1')
    socket.once('connect', () => resolve(true)).once('error', () => resolve(false))
    socket.once('connect', () => socket.destroy())
  })
}

/** A port that no program listens on. */
export async function findFreePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}
